// How much an English sentence alone sounds like what a discussion has come to.
import { isOnlyNamed } from './englishSubjects';

const opening = `^(?:(?:okay|ok|so|and|but|well|ah|oh|cool|right|good|fine|great|yes|yeah|no|all right|alright)\\b[,.]? )*`;

/** "Then we take both." "Online, then." */
const concludes = new RegExp(
  `${opening}then (?!(?:i|you|they|he|there|go|look|say|ask|tell|take|put|think|try)\\b)|(?<!\\b(?:and|but|until|since|just|back|by)),? then(?:[.!]?$|,)`,
  'i',
);
/** "Seventeenth it is." "So that's a no." */
const settles =
  /\b(?:it is|it goes)(?:[.,!]|$)|\b(?:that|it|we)['’](?:s|re) (?:a (?:no|yes|deal)|settled|decided|agreed|out|off)\b/i;
/** "No food in the lab." "Nobody drives it until …" */
const rules = new RegExp(
  `${opening}(?:no|nobody|no one|nothing) \\w+ \\w+|\\bfrom (?:now|here) on|\\b(?:until|till|unless|never|any ?more|ha(?:s|ve) to be|at (?:most|least))\\b`,
  'i',
);
/** "We split the rest." */
const plans =
  /\bwe(?:['’]re|['’]ll| will)? (?!have|had|were|are|was|did|could|can|need|know|got|looked|said|might|should|would|want|get|see|think|all)\w+/i;
/** The meeting itself is no decision. */
const suggests = /^let['’]s (?!see|have|take|start|move|talk|look|not)/i;
const changes = /\b(?:let['’]s|instead|stays?|keep|goes|gets?)\b/i;

/** The main clause ends there: "nobody drives it until Dale has looked" is not about the past. */
const subordinate =
  /, (?:and|so|but)\b.*$|(?<=\S )(?:until|till|unless|because|if|before|once|when|since|that|who|which|without|whether)\b.*$/i;
const happened =
  /\b(?:was|were|did|didn['’]t|had|has(?:n['’]t)?|haven['’]t|said|says|went|thought|told|took|saw|came|asked|ate|stood|gave|made|knew|lost|met|bought|brought|ran|sat|wrote|spoke|kept|found|felt|heard|\w{3,}(?<!ne|spe|hundr|ki)ed|since|last (?:year|week|time|month|summer))\b|['’]ve\b/i;
const aboutOneself = new RegExp(`${opening}I\\b`, 'i');
/** "Nobody knows that." "That's a strange way." */
const describes =
  /\b(?:knows?|means?|feels?|reckons?|makes (?:people|me|them|us)|at the moment|usually|often)\b|^(?:it|that)['’]s an? (?!no|yes|deal)/i;
const hedges = /\b(?:maybe|perhaps|might|could|would|should|ought|think|because|if|can['’]t)\b/i;
/** "Then we're adjourned." "It's because of the rain." "And Anna is away until…" */
const noDecision =
  /\b(?:adjourned|motion|go home)\b|\bplease[.!]?$|^(?:(?:it|that)['’]s )?because\b|(?:\.\.|…)$/i;

export function soundsDecided(text: string): number {
  if (noDecision.test(text)) return -5;
  const main = text.replace(subordinate, '');
  const signs: [weight: number, holds: boolean][] = [
    [3, concludes.test(text)],
    [4, settles.test(text)],
    [3, rules.test(text)],
    [1, plans.test(text)],
    [2, changes.test(main)],
    [1, suggests.test(text)],
    // "Two euros a ticket."
    [1, isOnlyNamed(text)],
    [-2, happened.test(main)],
    [-3, describes.test(text)],
    [-1, aboutOneself.test(main)],
    [-1, hedges.test(main)],
  ];
  return signs.reduce((sum, [weight, holds]) => sum + (holds ? weight : 0), 0);
}
