// How much an English sentence alone sounds like what a discussion has come to.

const opening = `^(?:(?:okay|ok|so|and|but|well|ah|oh|cool|right|good|fine|great|yes|yeah|no|all right|alright)\\b[,.]? )*`;

/** "Then we take both." "Online, then." "Seventeenth it is." "So that's a no." "No food in the lab." */
const concludes = new RegExp(
  `${opening}(?:no|nobody|no one|nothing) \\w+ \\w+|${opening}then (?!(?:i|you|they|he|there|go|look|say|ask|tell|take|put|think|try)\\b)|(?<!\\b(?:and|but|until|since|just|back|by)),? then(?:[.!]?$|,)|\\b(?:it is|it goes)(?:[.,!]|$)|\\b(?:that|it|we)['’](?:s|re) (?:a (?:no|yes|deal)|settled|decided|agreed|out|off)\\b`,
  'i',
);
/** "The piano stays." */
const changes = /\b(?:let['’]s|instead|stays?|waits?|remains?|keeps?|stick|leave|goes|gets?)\b/i;
/** "Nobody drives it", "no food in the lab", "from Monday": for whom and how long it holds. */
const limits =
  /\b(?:this|next|for now|from|till|until|every(?:one|body)|no(?:body| one)?|each|all|the rest|the others?|only|never) \w+/i;

/** The main clause ends there: "nobody drives it until Dale has looked" is not about the past. */
const subordinate =
  /, (?:and|so|but)\b.*$|(?<=\S )(?:until|till|unless|because|if|before|once|when|since|that|who|which|without|whether)\b.*$/i;
const happened =
  /\b(?:was|were|did|didn['’]t|had|has(?:n['’]t)?|haven['’]t|said|says|went|thought|told|took|saw|came|asked|ate|stood|gave|made|knew|lost|met|bought|brought|ran|sat|wrote|spoke|kept|found|felt|heard|\w{3,}(?<!ne|spe|hundr|ki)ed|since|last (?:year|week|time|month|summer))\b|['’]ve\b/i;
/** Opinions, guesses, jokes, questions, quotations, and what is only announced: "Item two, regattas." */
const remarks =
  /\b(?:I|my|me|knows?|means?|feels?|reckons?|usually|often|maybe|perhaps|might|could|would|should|ought|think|because|can|can['’]t|one day|at the moment)\b|^(?:it|that)['’]s an? (?!no|yes|deal)|[!?"“]|^(?:item|next)\b/i;
/** Errands, and what breaks off: "Mind the bags." "And Anna is away until…" */
const settlesNothing =
  /^(?:(?:then|so|and|okay),? )*(?:go|mind|ask|tell|get|put|bring|give|come|look|try|do|send|write|say|buy|call|open|eat|read)\b|\byour?\b|(?:\.\.|…)$/i;

export function soundsDecided(text: string): number {
  const main = text.replace(subordinate, '');
  const signs: [weight: number, holds: boolean][] = [
    [3, concludes.test(text)],
    [2, changes.test(main)],
    [1, limits.test(text)],
    [-2, happened.test(main)],
    [-3, settlesNothing.test(text)],
    [-2, remarks.test(main)],
  ];
  return signs.reduce((sum, [weight, holds]) => sum + (holds ? weight : 0), 0);
}
