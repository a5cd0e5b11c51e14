// Which words of a Spanish sentence tell what it is about, and what can be chosen among: days, hours and amounts.
import { anyLanguage } from './anyLanguage';
import type { Sort, SpokenLanguage } from './language';

const littleWords = new Set(
  'entonces porque cuando donde aunque mientras siempre nunca ahora luego después antes mañana tarde noche lunes martes miércoles jueves viernes sábado domingo semana bueno vale claro pues desde hasta sobre entre contra según nadie alguien todos todas nosotros vosotros ustedes ellos ellas usted quién quiénes cuánto cuántos cuál cuáles estamos están estar estaba tenemos tiene tienen tengo quiero quiere puedo puede pueden podemos hacer hacemos decir mucho mucha muchos poquito también tampoco además igual mismo misma mejor mucho venga oigan queda quedan parece justo justa euros pesos acuerdo aprobado unanimidad siguiente entendido hemos decidido decidimos acordado acordamos quedado quedamos'.split(
    ' ',
  ),
);
const base = anyLanguage('es');

export const word = (pattern: string) => `(?<!\\p{L})(?:${pattern})(?!\\p{L})`;

export const weekdays = ['domingo', 'lunes', 'martes', 'miércoles', 'jueves', 'viernes', 'sábado'];

const numeral =
  '(?:dos|tres|cuatro|cinco|seis|siete|ocho|nueve|diez|once|doce|trece|catorce|quince|dieci\\p{L}+|veint[ei]\\p{L}*|treinta|cuarenta|cincuenta|sesenta|setenta|ochenta|noventa|cien(?:to)?|\\p{L}+cient[oa]s|quinient[oa]s|mil)';
const number = `(?:\\d+(?:[.,]\\d+)*|${numeral}(?: (?:y )?${numeral})*)`;
const isNumeral = new RegExp(`^${numeral}$`, 'iu');

export const contentWords: SpokenLanguage['contentWords'] = (text) =>
  base.contentWords(text).filter(({ key }) => !littleWords.has(key) && !isNumeral.test(key));

const choice = new RegExp(
  word(
    [
      `(?<day>${weekdays.join('|')}|(?<=(?:el|al|del|día|${weekdays.join('|')}) )${number}(?! (?:euros|pesos|por ciento)|%))`,
      `(?<time>(?<=a las )${number}(?: y (?:media|cuarto))?|${number} y (?:media|cuarto))`,
      `(?<!l[ao]s )${number}`,
    ].join('|'),
  ),
  'giu',
);

export function choicesIn(text: string): Map<string, Sort> {
  return new Map(
    [...text.matchAll(choice)].map(({ 0: value, groups }) => [
      value.toLowerCase(),
      groups?.day ? 'day' : groups?.time ? 'time' : 'amount',
    ]),
  );
}

export const valuesIn = (text: string) => [
  ...new Set([...contentWords(text).map(({ key }) => key), ...choicesIn(text).keys()]),
];
