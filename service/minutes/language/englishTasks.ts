// What English speakers promise, offer and ask each other to do.
import type { NameLookup, Owner, Reading } from './language';
import { capitalised } from '../wording';

/** Ends with "to" or "the": the rest comes after a pause, or never. */
export function isUnfinished(text: string): boolean {
  return /(?:,|\b(?:to|the|an?|and|or|but|of|for|with|from|because|if|my|our|your|their|we|i|i['’]ll|we['’]ll)[.,]?)$/i.test(
    text,
  );
}

/** What somebody says, thinks or does before the meeting is over: nothing that is left to do afterwards. */
const noTask = new RegExp(
  `^(?:${[
    'be|is|are|can|could|but|and|just|not|never|only|always|become|feel|see|say|think|know|believe|guess|assume|hope|wish|mean|imagine|remember|forget|want|need|like|love|prefer|agree|disagree|admit|vote|suggest|propose|bet|promise|thank',
    'live|die|miss|lose|stay|sit|stand|hear|listen|wait|stop|start|begin|continue|end|repeat|skip|jump|turn|keep|leave|let|try|use|help|hold',
    'go (?:on|ahead|first|for|with|through|over|back|home)|come|get (?:to|back|there|into|started|going|used|on|that|it|this)|move (?:on|to|over)|finish (?:up|off|now)',
    '(?:tell|show|give|ask) (?:you|us)|ask (?:one|a|another)|give (?:it|that|an?)|explain(?! (?:it|that|this) to)|mention|point|talk|speak|discuss|add|describe|read (?:it|that|this|out|the)|quote|answer|introduce|present|share|put (?:it|that|this) (?:this|another) way',
    'take (?:that|this|it|an?|one|your)|do (?:my best|the same|so|the (?:first|second|third|\\w+th|\\w+day))|do(?=[.!?]|$)|have|make (?:it|that|an?|one|sense)|call (?:it|that|this)|look|find (?:it|that|myself)|write (?:it|that|this) (?:down|up|on)',
  ].join('|')})\\b`,
  'i',
);

/** All the same something to do: "I'll take care of the keys", "I'll look into it". */
const task =
  /^(?:have a (?:look|word|chat)|have (?:it|him|her|them) |look (?:into|after|(?:it|them) (?:up|out|over))|go (?:round|through) .* and |get (?:it|that|them) \w+ed\b|take care|make an? (?!quick|point|comment)\w+|let (?:\w+ ){1,4}know|keep an eye|leave (?:the|an?) |give (?:him|her|them|\p{Lu}\w+)|find (?:out|some|an?)|talk to|speak to|sit down with|think about (?!it|that)|get (?:back to|on to|it (?:done|fixed)))\b/iu;

const adverbs = `(?:(?:also|then|just|quickly|definitely|personally|certainly|gladly|happily|still|probably|have to|need to|try to|try and|go and|go ahead and|make sure to|make sure (?:that )?(?:i|we|you)|now|please|all|both|first|actually|really|kindly|maybe|quietly|simply|always) )*`;

/** Says what is to be done, up to its end. */
const isTask = (action: string) =>
  (task.test(action) || !noTask.test(action)) && /^\p{L}{2,} \S/u.test(action) && !isUnfinished(action);

export const personName = `(\\p{L}[\\p{L}'’-]+(?: \\p{Lu}[\\p{L}'’-]+)?)`;
const start = `(?:^|[\\s,;–—-])`;

/** Errands that people name without a word around them: "buy stamps". Other verbs look like nouns. */
const errands =
  'buy|order|book|call|ring|phone|text|email|e-mail|send|write to|write a|cancel|renew|return|pay|post|print|sign|collect|pick up|bring|fetch|fix|repair|clean|wash|water|feed|ask|tell|remind|invite|check|prepare|pack|finish|submit|register|reserve|download|install|update|apply';
const errand = new RegExp(`^(?:(?:please|then|and|also) )*((?:${errands}) \\S.*)$`, 'is');
/** These are errands too where somebody is called by name, or with a "please". */
const moreErrands = `${errands}|get|take|make|write|put|stick|give|find|talk to|look into|move|set up|draft|draw|fill in|go through|sort out|chase|show|drop|carry|enter|add|change|upload|share`;
const calledTo = new RegExp(`^\\p{Lu}[\\p{L}'’-]+, ((?:${moreErrands}) \\S.*)$`, 'su');
const politely = new RegExp(`^((?:${moreErrands}) \\S.*?),? please\\b`, 'is');
/** "You'll have the names by Friday." "They'll get a letter from me." */
const delivers =
  /\b(?:you(?:['’]ll| will) (have|get)|(?:they|he|she)(?:['’]ll| will) get(?=.* from me\b)) ((?:the|an?|my|all|your|it|them)\b.+?)(?: from me\b.*)?$/is;

const willDo = new RegExp(
  `${start}(?:i['’]ll|i will|i promised (?:\\S+ ){1,3}?(?:that )?i['’]d|i promised (?:\\S+ )?to|i am going to|i['’]m going to|i['’]m gonna|i (?:still |really )?(?:have|need) to|i must|i['’]ve (?:still )?got to|i['’]ve still to|i['’]d better) ${adverbs}(.+)$`,
  'isu',
);
/** An offer or a plan: it needs a day, or somebody who wants it done. */
const mayDo = new RegExp(
  `${start}(?:i can|i could|i should|i was going to|i['’]d (?:have|need) to|i['’]m happy to|i['’]d be happy to|let me|shall i|should i|i(?= (?:${errands}|carry) )) ${adverbs}(.+)$`,
  'isu',
);
const request = new RegExp(
  `\\b(?:(?:can|could|would|will|won['’]t) you|would you mind) ${adverbs}(.+)$`,
  'isu',
);
const please = new RegExp(`(?:^|[,;] ?)please ${adverbs}(.+)$`, 'isu');
const somebodyMust = new RegExp(
  `${start}(?:(?:somebody|someone|one of us|we|they) (?:still )?(?:needs? to|has to|have to|must|should|['’]ve got to)|(?:can|could|will|would) (?:somebody|someone|anybody|anyone|one of (?:us|you))) ${adverbs}(.+)$`,
  'isu',
);
const personWill = new RegExp(
  `^${personName},? (?:will|is going to|is gonna|needs to|has to|should|must|['’]ll|to) ${adverbs}(.+)$`,
  'isu',
);
const canPerson = new RegExp(
  `^(?:can|could|will|let|let['’]s have|maybe) ${personName} (?:can |could )?${adverbs}(.+)$`,
  'isu',
);
const reminder = new RegExp(
  `(?:^|[\\s,;])(?:(?:please )?(?:do not|don['’]t) (?:let me )?forget to|(?:please )?remember to|remind me to|make sure (?:you|that you)|action item:|action:|to-?do:|next steps?(?: is to|:)) ${adverbs}(\\S.*)$`,
  'isu',
);

/** What follows these is no promise: "if", "he said", "whether". */
const hedges =
  /\b(?:if|unless|whether|said|says|told|thought|promised|supposed|wish|when|where|why|how|who|what|which|that|until(?! then)|before|as long as|not sure|don['’]t think|like|as if|than)\b[^,;]*$|\b(?:if|unless|once|in case)\b/i;

/** "Tom, can you …?", "can you …, Tom?", "please …". */
export function readRequest(words: string, asked: boolean, nameOf: NameLookup): Reading | undefined {
  const addressed =
    new RegExp(`^${personName}, `, 'u').exec(words) ??
    /^(\p{L}+) (?=can you|could you|please|would you|will you)/iu.exec(words);
  const atTheEnd = new RegExp(`, ${personName}[?.!]*$`, 'u').exec(words);
  const called = nameOf(addressed?.[1] ?? '') ?? nameOf(atTheEnd?.[1] ?? '');
  const found =
    request.exec(words) ??
    please.exec(words) ??
    politely.exec(words) ??
    (called ? calledTo.exec(words) : null);
  let action = found?.[1];
  if (!found || !action || !isTask(action) || hedges.test(words.slice(0, found.index))) return undefined;
  if (atTheEnd && nameOf(atTheEnd[1] ?? '')) action = action.slice(0, action.lastIndexOf(','));
  const owner: Owner = called ? { who: 'person', name: called } : { who: 'listener' };
  return { does: 'task', owner, action: shortAction(action), settled: !asked && called !== undefined };
}

export function readTask(words: string, nameOf: NameLookup): Reading | undefined {
  const found = (pattern: RegExp, owner: Owner, settled: boolean): Reading | undefined => {
    const match = pattern.exec(words);
    const action = match?.at(-1) ?? '';
    // "I have to go there anyway."
    if (!match || hedges.test(words.slice(0, match.index)) || /^[^,]*\banyway[.!]?$/i.test(action))
      return undefined;
    if (isTask(action)) return { does: 'task', owner, action: shortAction(action), settled };
    // "I'll be in town, and I'll sign it."
    const second = pattern.exec(action)?.at(-1) ?? '';
    return isTask(second) ? { does: 'task', owner, action: shortAction(second), settled } : undefined;
  };
  const own = found(willDo, { who: 'speaker' }, true) ?? found(mayDo, { who: 'speaker' }, false);
  if (own) return own;
  const delivered = readDelivery(words);
  if (delivered) return delivered;
  const reminded = found(reminder, { who: 'nobody' }, true);
  if (reminded) return reminded;
  const called = nameOf((personWill.exec(words) ?? canPerson.exec(words))?.[1] ?? '');
  if (called) {
    const owner: Owner = { who: 'person', name: called };
    const task = found(personWill, owner, true) ?? found(canPerson, owner, true);
    if (task) return task;
  }
  return found(somebodyMust, { who: 'nobody' }, false) ?? found(errand, { who: 'listener' }, false);
}

function readDelivery(words: string): Reading | undefined {
  const match = delivers.exec(words);
  const [, verb = 'get', what = ''] = match ?? [];
  if (!match || hedges.test(words.slice(0, match.index))) return undefined;
  const action = `${verb === 'get' || /^(?:it|them)\b/i.test(what) ? 'Send' : 'Provide'} ${shortAction(what, false)}`;
  // "You'll have a glass of water" is no promise yet.
  const settled = /\bfrom me\b/i.test(words) || /^(?:the|my)\b/i.test(what);
  return { does: 'task', owner: { who: 'speaker' }, action, settled };
}

/** Up to where the sentence turns to something else. */
function shortAction(action: string, isWhole = true): string {
  const end =
    /[,;] (?:then|so|but|because|and then|if|which|since|otherwise|(?:and )?(?:i|we|you|he|she|they|it)\b|my \w+ (?:is|was|has|had|says|said)\b)|(?<!\b(?:by|until|till|before|since)),? then(?=$|[.!?])|\s(?:because|otherwise|anyway|so that (?:we|you|i)|so (?:i|we|you) can|but|and then|and (?:i|we|you)(?:['’]ll| will| can)|before (?:we|you|i|the \w+ starts)|then (?:we|you|i|it))\b|[.?!](?=\s|$)/i.exec(
      action,
    );
  const short = (end ? action.slice(0, end.index) : action).replace(
    /(?: myself|,? for you|,? say|, (?:please|yes))?[,.]?\s*$/i,
    '',
  );
  return isWhole ? capitalised(short) : short;
}
