// How much an English sentence alone sounds like what a discussion has come to.
import { isOnlyNamed } from './englishSubjects';

const opening = `^(?:(?:okay|ok|so|and|but|well|very well|ah|oh|cool|right|good|fine|great|yes|yeah|no|all right|alright)\\b[,.]? )*`;

/** "Then we take both." "Online, then." "Seventeenth it is." "So that's a no." */
const concludes = new RegExp(
  `${opening}(?<!\\bbut )then (?!(?:i|you|they|he|there(?! is| are|['’]s no)|go|look|say|ask|tell|take|put|think|try|yes|yeah|yep|not|we (?:see|look))\\b)|(?<!\\b(?:and|but|until|since|just|back|by)),? then(?:[.!]?$|,)|(?<!\\S)(?!as|what|how|like|so|where)\\w+ (?:it is|it goes)(?:[.,!]|$)|\\b(?:that|it|we)['’](?:s|re) (?:a (?:no|yes|deal)|settled|decided|agreed|out|off|moved)\\b`,
  'i',
);
/** "No food in the lab." "Nobody drives it until Dale has looked." And not "no pain, no gain". */
const forbids = new RegExp(
  `${opening}(?:no (?!(?:no|one|idea|rush|hurry|offence|worries|thanks?|problem|way|wait|chance|doubt|that|this|it|i|we|you|they|there|but|not|so)\\b)[\\w-]+(?!.*, no )|(?:until|till) [^,]+, (?:nobody|no one|nothing) |(?:nobody|no one|nothing) (?:\\w+ )+(?:until|till|before|unless|without|any ?more|from|off)\\b)`,
  'i',
);
/** "So we stay with the blue." */
const plans =
  /\b(?:then|so) (?:it['’]s|there['’]s no|we(?:['’]ll)? (?!all|be|have|had|need|can|could|should|want|know|see|say|think|are|were|did|got|do)\w+)\b/i;
/** "The piano stays." */
const changes =
  /\b(?:let['’]s|instead|stays?|waits?|remains?|keeps?(?! \w+ing)|stick|leave|(?<!\ban? )skip|goes|gets?(?= (?:the|an?|their|his|her|no|\d|\w+teen|\w+ty|two|three|four|five|six|ten)\b)|(?:they|doesn['’]t) go)\b/i;
/** "What if they went home with it?" "We could make it optional." */
const proposes = new RegExp(
  `${opening}(?:then )?(?:what if|how about|what about|why don['’]t we|(?:could|can|shall) (?:we|i|they|it|you)|if we|maybe we|i suggest|i thought|i['’]d (?:say|go|rather|like|do|put|push|make|call|take|give)|let['’]s|would (?:an?|the|it)|we(?:['’]ll)? (?:could|can|might|take|do|make|put|leave|keep|have|use|pay|go|give|start|say|call|get|switch|build|sell|buy|replace|skip|drop))\\b`,
  'i',
);
/** "No, drop the gull." */
const orders = new RegExp(
  `${opening}(?:then |just )?(?:keep|leave|drop|forget|scrap|park|skip|make it|say|have|use|cut|put|cancel|lose|call it|stick|try|buy|take) `,
  'i',
);
/** For whom and how long it holds. */
const limits =
  /\b(?:this|next|for now|from|till|until|every(?:one|body)|no(?:body| one)?|each|all|the rest|the others?|only|never) \w+/i;
const fromNowOn = /\b(?:from (?:now|today|tonight|tomorrow|the \w+ on)|as of)\b/i;

/** The main clause ends there: "nobody drives it until Dale has looked" is not about the past. */
const subordinate =
  /, (?:and|so|but)\b.*$|(?<=\S )(?:until|till|unless|because|if|before|once|when|since|that|who|which|without|whether)\b.*$/i;
const happened =
  /\b(?:was|were|did|didn['’]t|had|has(?:n['’]t)?|haven['’]t|said|says|went|thought|told|took|saw|came|asked|ate|stood|gave|made|knew|lost|met|bought|brought|ran|sat|wrote|spoke|kept|found|felt|heard|became|began|broke|caught|chose|drank|drove|fell|forgot|held|led|meant|paid|rang|sang|sent|slept|slid|sold|spent|taught|threw|wept|won|wore|\w{3,}(?<!ne|spe|hundr|ki)ed|since|last (?:year|week|time|month|summer))\b|['’]ve\b/i;
/** Opinions, guesses, jokes, questions, quotations, and what is only announced: "Item two, regattas." */
const remarks =
  /\b(?:I|my|me|knows?|means?|feels?|reckons?|usually|often|we (?:always|never)|maybe|perhaps|probably|sort of|kind of|might|could|would|should|ought|must|needs?|wants?|does|please|think|because|can|can['’]t|one day|at the moment|end of the meeting|same time)\b|\b(?:he|she|they|you)['’](?:ll|d|re)\b|^(?:it|that)['’]s an? (?!no|yes|deal)|[!?"“]|^(?:item|next)\b|, though\b|\bno \w+, no \w+/i;
/** How things are: "the rails are worse", "there's a skip in my space". */
const describes =
  /\bthere(?:['’]s| is| are) (?!no\b)|\bit['’]s (?:\w+ ){1,2}(?:to|past) \w+|^(?!(?:so |then |and )*(?:it|that|we|there|let)\b)(?:[\w-]+ ){0,3}[\w-]+(?:['’]s| is| are) /i;
/** Errands, and what breaks off: "Mind the bags." "And Anna is away until…" */
const settlesNothing = new RegExp(
  `${opening}(?:then )?(?:somebody|someone|go|mind|ask|tell|get|put|bring|give|come|look|try|do|send|write|say|buy|call|open|eat|read|remember|if|like|please)\\b|\\bto me\\b|\\b(?:is|are|do|does|did) (?:that|it|we|they)\\b.*\\?|(?:\\.\\.|…)$`,
  'i',
);
/** How the meeting goes on, and what else one could do: "Then let's see." "Or next year." */
const leavesOpen = new RegExp(
  `${opening}(?:then )?(?:or|because|let['’]s (?:see|find out|have a (?:look|think)|go on|start|begin|get (?:going|started|on))|we(?:['’]ll| will) (?:see|reconvene|move on)|we['’]re done)\\b`,
  'i',
);

const fewLetters = 15;
const strongSign = 5;
/** Below zero: most sentences settle nothing, whatever they are about. */
const plainTalk = -2;

export function soundsDecided(text: string): number {
  const main = text.replace(subordinate, '');
  const settles: [weight: number, holds: boolean][] = [
    [7, concludes.test(text) && plans.test(text)],
    [6, concludes.test(text) || plans.test(text)],
    [6, forbids.test(text)],
    [5, fromNowOn.test(text) || changes.test(main)],
    [3, proposes.test(text) || orders.test(text) || limits.test(text)],
  ];
  const doubts: [weight: number, holds: boolean][] = [
    [3, happened.test(main)],
    [3, remarks.test(main)],
    [2, describes.test(main)],
    [1, /\byou\b/i.test(main)],
    [1, settlesNothing.test(text)],
    [5, leavesOpen.test(text)],
    [1, !isOnlyNamed(text)],
  ];
  const strongest = Math.max(0, ...settles.map(([weight, holds]) => (holds ? weight : 0)));
  // "It stays" says enough, "the swans" doesn't.
  const start = strongest < strongSign && text.length < fewLetters ? plainTalk - 1 : plainTalk;
  return doubts.reduce((sum, [weight, holds]) => sum - (holds ? weight : 0), start + strongest);
}

/** "Any objections?" "Everyone happy?" "Those in favour?" */
export function callsForVotes(text: string): boolean {
  return /\b(?:any(?:body|one)?|some(?:body|one)|no) (?:\w+ )?(?:objections?|against|minds?|unhappy|hates? it|not able|disagrees?|differently)\b|\b(?:everybody|everyone|we|we all) (?:\w+ )?(?:happy|okay|content|comfortable|clear|agreed)\b|\bin favour\b|^(?:happy|agreed|okay|yes)\?|^hands\b/i.test(
    text,
  );
}
