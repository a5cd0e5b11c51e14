// Whom "him" and what "them" stands for. "It" can be too much to guess: a thing, a plan, a whole story.
import { contentWords } from './englishWords';

const number = '\\d+|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|\\w+teen|\\w+ty';
/** The name of a thing is over before these. */
const next =
  'is|are|was|were|has|have|had|can|could|will|would|should|may|might|must|do|does|did|and|or|but|on|in|at|for|to|with|from|by|about|into|like|that|which|who|if|when|than|then|as|so|we|you|i|he|she|they|it|up|down|out|off|over|back|here|there|again|too|now|still|already|yet|only|just|instead|today|tomorrow|tonight|yesterday|needs?|goes|went|says|said|comes|came|gets?|got|looks?|works?|runs?|ran|\\w+ing|\\w+ly';
const word = `(?!(?:${next})\\b)[\\p{L}\\d'’-]+`;
const things = new RegExp(
  `(?<!\\band |[\\p{L}-])(?:the|my|our|your|his|her|their|these|those|some|${number}) (?:${word} )?${word}(?<=[^su'’]s)(?: of ${word})?(?![\\p{L}'’-])`,
  'giu',
);
const measures = /\b(?:euros|pounds|dollars|minutes|hours|days|weeks|months|years|times|people|points)$/i;
/** Not at the beginning, where every word is large, and not "in Oslo" or "the Vasa". */
const people =
  /(?<=[\p{L},;] )(?<!\b(?:[Ii]n|[Aa]t|[Ff]rom|[Oo]n|[Bb]y|[Nn]ext|[Ll]ast|[Uu]ntil|[Tt]ill|[Tt]he|[Aa]n?|[Tt]his|[Ee]very) )\p{Lu}\p{Ll}{2,}(?: \p{Lu}\p{Ll}+)?(?![\p{L}'’])/gu;

const relatives =
  /\b(?:your|his|her) (?:brother|sister|mother|father|mum|mom|dad|uncle|aunt|cousin|niece|nephew|son|daughter|wife|husband|boss|manager|neighbou?r|friend)\b(?!['’])/gi;

const person =
  /\b(?:him|her(?= (?:at|on|in|by|about|to|if|when|back|out|down|up|again|and|tomorrow|today|tonight)\b|[.,]|$))\b/i;
const several = /\bthem\b/i;

/** "Ring him" becomes "Ring Derek" where one of the earlier sentences, the latest first, names him. */
export function nameThings(action: string, earlier: readonly string[], present: readonly string[]): string {
  const find = (pattern: RegExp, fits: (found: string) => boolean): string | undefined => {
    for (const text of earlier) {
      const found = text.match(pattern)?.findLast((one) => contentWords(one).length > 0 && fits(one));
      if (found) return found;
    }
    return undefined;
  };
  const isAbsent = (name: string) => !present.some((one) => one.split(' ').includes(name));
  const inside = (words: string | undefined) => words && words.charAt(0).toLowerCase() + words.slice(1);
  if (person.test(action))
    return action.replace(
      person,
      (him) => find(people, isAbsent) ?? inside(find(relatives, () => true)) ?? him,
    );
  return action.replace(several, (them) => inside(find(things, (found) => !measures.test(found))) ?? them);
}
