// What is sure in Spanish talk: promises in the first person, and what follows from a discussion. Everything else is read as in any language.
import { comingWeekday, type Day, type FoundDate } from '../dates';
import { anyLanguage } from './anyLanguage';
import type { Reading, Reply, SpokenLanguage } from './language';

const base = anyLanguage('es');

const littleWords = new Set(
  'entonces porque cuando donde aunque mientras siempre nunca ahora luego después antes mañana tarde noche lunes martes miércoles jueves viernes sábado domingo semana bueno vale claro pues desde hasta sobre entre contra según nadie alguien todos todas nosotros vosotros ustedes ellos ellas usted quién quiénes cuánto cuántos cuál cuáles estamos están estar estaba tenemos tiene tienen tengo quiero quiere puedo puede pueden podemos hacer hacemos decir mucho mucha muchos poquito también tampoco además igual mismo misma mejor mucho venga oigan queda quedan aprobado unanimidad siguiente entendido'.split(
    ' ',
  ),
);
const contentWords: SpokenLanguage['contentWords'] = (text) =>
  base.contentWords(text).filter(({ key }) => !littleWords.has(key));

const letter = '[\\p{L}]';
const word = (pattern: string) => `(?<!${letter})(?:${pattern})(?!${letter})`;

const weekdays = ['domingo', 'lunes', 'martes', 'miércoles', 'jueves', 'viernes', 'sábado'];
const date = new RegExp(
  word(
    `(?:(?:para|antes de|hasta) )?(?:(?:hoy(?: mismo)?|esta (?:tarde|noche))|(?<!(?:la|por la|de la) )(mañana)|(?:el|este) (${weekdays.join('|')}))`,
  ),
  'giu',
);

function findDates(text: string, spokenOn: Day): FoundDate[] {
  return [...text.matchAll(date)].map(({ 0: found, 1: isTomorrow, 2: weekday, index }) => ({
    day: weekday
      ? comingWeekday(spokenOn, weekdays.indexOf(weekday.toLowerCase()))
      : spokenOn + (isTomorrow ? 1 : 0),
    start: index,
    end: index + found.length,
    deadline: /^(?:para|antes|hasta)/i.test(found),
    precision: 'day',
  }));
}

const leadIn =
  /^(?:(?:pues|(?:vale|venga|bueno|bien|sí|perfecto|claro|hombre|mujer|oye|mira|a ver|ah|ay|uy|eh|órale|sale)[,.]) )+(?=\p{L}{2})/iu;

function withoutLeadIn(text: string): string {
  const rest = text.replace(leadIn, '');
  return rest.charAt(0).toUpperCase() + rest.slice(1);
}

/** "Os cuento" and "te dejo" are over when they are said. */
const notToYou = '(?<!(?<!\\p{L})(?:te|os|les) )';
const errand = `${notToYou}(?:pido|pregunto|cuento|dejo)|llamo|aviso|escribo|mando|envío|compro|traigo|llevo(?! \\p{L}+ndo)|busco|hago|preparo|pongo(?! un ejemplo)|reservo|imprimo|redacto|contesto|reviso|(?<!de )paso(?! a )|recojo|arreglo|monto|encargo|limpio|cambio(?! de )|saco|organizo|consulto|termino|confirmo|presto|firmo|cancelo|consigo|miro|hablo|marco|tomo|subo|cargo|pruebo|actualizo|armo|cuelgo|ayudo|acompaño|publico|pinto|pago|invito`;
const pronouns = '(?:(?:me|te|se|le|les|os|lo|la|los|las) )*';
const someday =
  'hoy|mañana|esta (?:tarde|noche|semana)|(?:el|este) (?:lunes|martes|miércoles|jueves|viernes|sábado|domingo|finde)|luego|ahora mismo|antes de|en cuanto|cuando|en (?:enero|febrero|marzo|abril|mayo|junio|julio|agosto|septiembre|octubre|noviembre|diciembre)';

const promises: [weight: number, pattern: RegExp][] = [
  // "La llamo yo", "yo aviso a la directora"
  [4, new RegExp(word(`(?:${errand}) yo|yo ${pronouns}(?:${errand})`), 'iu')],
  // "Le escribo", "se lo cuento"
  [2, new RegExp(word(`(?:me|te|se|le|les|os|lo|la|los|las) (?:${errand}|digo a)`), 'iu')],
  [2, new RegExp(word(errand), 'iu')],
  [4, new RegExp(word(`me (?:encargo|ocupo)`), 'iu')],
  [2, new RegExp(word(someday), 'iu')],
  [-4, new RegExp(word('no|nunca|siempre|si|ayer|fui|dijo|dije|había|ha|han|he|creo|cada'), 'iu')],
  [-4, /[?!…]/],
];
const enoughToPromise = 4;

const decisions: [weight: number, pattern: RegExp][] = [
  // "Pues dentro", "entonces se renta", "ocho y media, pues"
  [
    3,
    new RegExp(
      `^(?:${letter}+[,.]? ){0,2}${word('pues|entonces')}(?! (?:sí|no|que|yo|eso|nada|ya|a ver|bien|bueno|me|te|hay|ni|los \\p{L}+,)\\b)|, (?:pues|entonces)[.]?$`,
      'iu',
    ),
  ],
  [4, new RegExp(word('queda aprobado|aprobado por|así queda|queda así|a partir de ahora|se acabó'), 'iu')],
  [2, new RegExp(word('este año|desde el|hasta|cada uno|solo|nadie|al resto|sin \\p{L}+ no'), 'iu')],
  [
    2,
    new RegExp(
      word(
        `se queda|(?:lo |la |los |las )?(?!vamos|estamos|tenemos|somos|podemos|necesitamos|hemos|habíamos)\\p{L}+(?:amos|emos|imos)|no se (?:\\p{L}+ )?\\p{L}+[ae]n?`,
      ),
      'iu',
    ),
  ],
  [-10, /[?…]/],
  [
    -3,
    new RegExp(
      word(
        'ayer|pasado|dijo|dicho|dije|había|era|fue|fui|estuvo|estaba|\\p{L}+(?:ó|aron|ieron|aba|aban|ían?)|h[ae]n? \\p{L}+[aiu]?do|hemos \\p{L}+do',
      ),
      'iu',
    ),
  ],
  [
    -2,
    new RegExp(
      word(
        'yo|me|mi|cuando|\\p{L}+ré|no, que|creo|hay|es|está|son|tiene|parece|quizá|habría|sería|podría|igual|si|tú|te',
      ),
      'iu',
    ),
  ],
  [-2, /!/],
];

const sum = (signs: typeof decisions, text: string) =>
  signs.reduce((all, [weight, pattern]) => all + (pattern.test(text) ? weight : 0), 0);

function soundsDecided(text: string): number {
  const isPlan = decisions.some(([weight, pattern]) => weight > 0 && pattern.test(text));
  return isPlan ? sum(decisions, text) : -10;
}

const pronoun = new RegExp(word(`(?:lo|la|los|las|le|les) (?:${errand})|eso|esto`), 'iu');

/** "Las cartas las encargo yo" names them itself, "este año no" names nothing. */
function pointsBack(text: string): boolean {
  const found = pronoun.exec(text);
  return contentWords(text.slice(0, found?.index)).length === 0;
}

const isQuestion = (text: string) => /\?["»”]*$/.test(text);
const isChoice = new RegExp(`${word('o|y si')}|${word('\\p{L}+[aei]mos')}`, 'iu');

function read(text: string): Reading {
  if (isQuestion(text)) return { does: 'ask', isChoice: isChoice.test(text) };
  const [main = ''] = text.split(/(?:^|,? )(?:que|porque|aunque) |, si /i);
  return sum(promises, main) >= enoughToPromise
    ? {
        does: 'task',
        owner: { who: 'speaker' },
        action: withoutLeadIn(text).replace(/[.]$/, ''),
        settled: true,
      }
    : { does: 'tell' };
}

const replies: [Reply, RegExp][] = [
  ['refuses', /^(?:no\b|ni hablar|imposible|uf|qué va|pero\b)/i],
  [
    'consents',
    /^(?:(?:pues|bueno|sí),? )?(?:de acuerdo|aprobado|hecho|trato hecho|cierra|por mí|sale\b|va\.|órale|me parece (?:bien|justo|perfecto)|a favor)/i,
  ],
  ['agrees', /^(?:perfecto|genial|estupendo|buenísimo|claro|vale|bien\b|venga|amén)/i],
  ['nods', /^(?:sí|ya\b|ajá|entendido|bueno)/i],
];

export const spanish: SpokenLanguage = {
  ...base,
  withoutLeadIn,
  contentWords,
  valuesIn: (text) => [...contentWords(text).map(({ key }) => key), ...(text.match(/\d+/g) ?? [])],
  isQuestion,
  read,
  reply: (text) => replies.find(([, pattern]) => pattern.test(text))?.[0] ?? 'other',
  soundsDecided,
  pointsBack,
  standsAlone: () => false,
  findDates,
};
