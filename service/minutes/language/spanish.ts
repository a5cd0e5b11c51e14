// What is sure in Spanish talk: promises in the first person, and what is announced. Everything else is read as in any language.
import { anyLanguage } from './anyLanguage';
import type { Reading, Reply, SpokenLanguage } from './language';
import { findDates } from './spanishDates';
import { choicesIn, contentWords, valuesIn, weekdays, word } from './spanishWords';
import { capitalised } from '../wording';

const leadIn =
  /^(?:(?:pues|(?:vale|venga|bueno|bien|sí|perfecto|claro|hombre|mujer|oye|mira|a ver|ah|ay|uy|eh|órale|sale)[,.]) )+(?=\p{L}{2})/iu;

function withoutLeadIn(text: string): string {
  return capitalised(text.replace(leadIn, ''));
}

/** "Os cuento" and "te dejo" are over when they are said. */
const notToYou = '(?<!(?<!\\p{L})(?:te|os|les) )';
const errand = `${notToYou}(?:pido|pregunto|cuento|dejo)|llamo|aviso|escribo|mando|envío|compro|traigo|llevo(?! \\p{L}+ndo)|busco|hago|preparo|pongo(?! un ejemplo)|reservo|imprimo|redacto|contesto|reviso|(?<!de )paso(?! a )|recojo|arreglo|monto|encargo|limpio|cambio(?! de )|saco|organizo|consulto|termino|confirmo|presto|firmo|cancelo|consigo|miro|hablo|marco|tomo|subo|cargo|pruebo|actualizo|armo|cuelgo|ayudo|acompaño|publico|pinto|pago|invito`;
const pronouns = '(?:(?:me|te|se|le|les|os|lo|la|los|las) )*';
const someday =
  'hoy|mañana|esta (?:tarde|noche|semana)|(?:el|este) (?:lunes|martes|miércoles|jueves|viernes|sábado|domingo|finde)|luego|ahora mismo|antes de|en cuanto|cuando|en (?:enero|febrero|marzo|abril|mayo|junio|julio|agosto|septiembre|octubre|noviembre|diciembre)';

const promises: [weight: number, pattern: RegExp][] = [
  // "La llamo yo"
  [4, new RegExp(word(`(?:${errand}) yo`), 'iu')],
  // "Yo aviso a la directora", and not "yo pago con tarjeta" or "yo traigo hambre"
  [
    4,
    new RegExp(
      `${word(`yo ${pronouns}(?:${errand})`)}(?= (?:al?|el|l[ao]s?|un[ao]?s?|es[aeo]s?|mi)(?!\\p{L})|[,.]|$)`,
      'iu',
    ),
  ],
  // "Le escribo", "se lo cuento"
  [4, new RegExp(word(`(?:te|se|le|les|os|lo|la|los|las) (?:${errand}|digo a)`), 'iu')],
  [2, new RegExp(word(errand), 'iu')],
  [4, new RegExp(word(`me (?:encargo|ocupo)`), 'iu')],
  [2, new RegExp(word(someday), 'iu')],
  [-4, new RegExp(word('no|ni|nadie|si|ayer|fui|dijo|dije|había|ha|han|he|creo'), 'iu')],
  // What somebody does all the time is nothing to do.
  [
    -9,
    new RegExp(
      word(
        `siempre|nunca|cada|normalmente|a veces|tod[oa]s l[oa]s|al (?:mes|año|día)|los (?:${weekdays.join('|')})s?`,
      ),
      'iu',
    ),
  ],
  [-4, /[?!…]/],
];
const sum = (signs: typeof promises, text: string) =>
  signs.reduce((all, [weight, pattern]) => all + (pattern.test(text) ? weight : 0), 0);
/** With less than the second, it counts only where somebody asked for it, or a day is named. */
const [enoughToOffer, enoughToPromise] = [4, 6];

const pronoun = new RegExp(word(`(?:lo|la|los|las|le|les) (?:${errand})|eso|esto`), 'iu');

/** "Las cartas las encargo yo" names them itself, "este año no" names nothing. */
function pointsBack(text: string): boolean {
  const found = pronoun.exec(text);
  return contentWords(text.slice(0, found?.index)).length === 0;
}

/** Begins with what was said before: "y", "pero", "eso". */
const leans =
  /^(?:y|o|pero|porque|que|es que|eso|esto|ese|esa|él|ella|lo|la (?=\p{L}+[aeo]s? )|las? de|l[oe]s?|sí|no|también|tampoco|entonces|así)(?!\p{L})/iu;

const isQuestion = (text: string) => /\?["»”]*$/.test(text);
const isChoice = new RegExp(`${word('o|y si')}|${word('\\p{L}+[aei]mos')}`, 'iu');

const infinitive = '(?:no |ayer |hoy )?(?!ayer|lugar)\\p{L}+(?:[aei]r|ír)(?:l[aeo]s?|se|nos)?(?!\\p{L})';
const board = '(?:el (?:equipo|comité|grupo|consejo)|la (?:junta|directiva|dirección|asamblea))';
/** "Hemos decidido contratar a Pérez", "quedamos en que …", and not "decidimos mañana" or "nos acordamos de …". */
const announced = `(?<!(?:l[ao]s?|nos) )(?:${[
  `(?:hemos|se ha|${board} ha) (?:ya )?(?:(?:decidido|acordado|resuelto|optado por)(?::|(?= (?!(?:nada|si|qué|cuándo|cómo|cuál|cuánto|quién|dónde|eso|esto)(?!\\p{L}))\\p{L}))|quedado en(?= (?:que|${infinitive})))`,
  `(?:decidimos|acordamos|se (?:decide|decidió|acuerda|acordó)|${board} (?:decide|decidió|acuerda|acordó))(?::|(?= (?:que(?!\\p{L})|${infinitive})))`,
  `qued(?:amos|ó|a) en(?= (?:que(?!\\p{L})|${infinitive}))`,
  '(?:está|queda) (?:decidido|acordado)(?::|(?= que ))',
  '(?:la|nuestra) decisión es(?= )',
].join('|')})`;
const decided = new RegExp(`(?<!\\p{L})${announced}`, 'iu');
const undecided = new RegExp(
  `${word('no|ni|nunca|todavía|aún|si|cuando|hasta que|antes de que|en cuanto|quizás?|tal vez|como')}[^,.;]*$`,
  'iu',
);
const announces = new RegExp(
  `^(?:(?:al final|entonces|pues|así que|hoy|y),? )*${announced}(?: que)? (?=\\S+ \\S)`,
  'iu',
);

function readDecision(text: string): Reading | undefined {
  const found = decided.exec(text);
  if (!found || undecided.test(text.slice(0, found.index))) return undefined;
  const because = /,? (?:porque|ya que|puesto que|dado que) (.+)$/i.exec(text);
  const decision = withoutLeadIn(text.slice(0, because?.index));
  return { does: 'decide', decision, reason: capitalised(because?.[1] ?? '') };
}

function read(text: string): Reading {
  if (isQuestion(text)) return { does: 'ask', isChoice: isChoice.test(text) };
  const decision = readDecision(text);
  if (decision) return decision;
  const [main = ''] = text.split(/(?:^|,? )(?:que|porque|aunque) |, si /i);
  const promised = sum(promises, main);
  if (promised < enoughToOffer) return { does: 'tell' };
  const action = withoutLeadIn(text).replace(/[.]$/, '');
  return { does: 'task', owner: { who: 'speaker' }, action, settled: promised >= enoughToPromise };
}

const replies: [Reply, RegExp][] = [
  [
    'refuses',
    /^(?:no\b|ni hablar|imposible|uf|qué va|pero\b|(?:ya, )?en serio)|\bno (?:puedo|me da tiempo)\b/i,
  ],
  [
    'consents',
    /^(?:(?:pues|bueno|sí),? )?(?:de acuerdo|aprobado|hecho|trato hecho|cierra|por mí|sale\b|va\.|órale|me parece (?:bien|justo|perfecto)|a favor)/i,
  ],
  ['agrees', /^(?:perfecto|genial|estupendo|buenísimo|claro|vale|bien\b|venga|amén)/i],
  ['nods', /^(?:sí|ya\b|ajá|entendido|bueno)/i],
];

function reply(text: string): Reply {
  const found = replies.find(([, pattern]) => pattern.test(text))?.[0] ?? 'other';
  // "Sale, dieciséis" is what the others may consent to.
  return found === 'consents' && choicesIn(text).size > 0 ? 'agrees' : found;
}

const heading =
  /^(?:(?:y|vale|venga|bueno|bien|a ver|siguiente|una cosa)[,.]? )*((?:el|la|los|las) \p{L}{4,}(?: del? (?:la )?\p{L}{4,})?)[.:]?$/iu;

/** "La comida de primavera." */
function headingIn(text: string): string {
  const [, named = ''] = heading.exec(text) ?? [];
  return contentWords(named).length > 0 ? named : '';
}

const declines = new RegExp(word('no (?:puedo|podré|llego|me da tiempo)|al final no'), 'iu');
const spares = new RegExp(
  word(
    'no (?:hace falta|(?:l[aoe]s? )?(?:llames|escribas|compres|pidas|vayas|traigas|hagas))|déjal[ao]|olvídal[ao]|mejor (?:l[aoe]s? )?\\p{L}+ yo',
  ),
  'iu',
);

/** "Al final no puedo", "déjalo, ya voy yo" */
function callsOff(text: string): 'speaker' | 'listener' | undefined {
  if (declines.test(text)) return 'speaker';
  return spares.test(text) ? 'listener' : undefined;
}

export const spanish: SpokenLanguage = {
  ...anyLanguage('es'),
  withoutLeadIn,
  gist: (text) => capitalised(text.replace(announces, '')),
  // "Hemos decidido pintar la sala, así que yo compro la pintura"
  seam: /(?:,|,? (?:y|así que|pero|entonces)) (?=(?:ya )?(?:yo|les?|l[ao]s?|se|te|os) )/gi,
  contentWords,
  valuesIn,
  choicesIn,
  isQuestion,
  read,
  reply,
  pointsBack,
  leansOnOthers: (text) => leans.test(text),
  standsAlone: () => false,
  callsOff,
  headingIn,
  findDates,
};
