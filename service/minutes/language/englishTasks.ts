// What English speakers promise, offer and ask each other to do.
import type { NameLookup, Owner, Reading } from './language';
import { contentWords } from './englishWords';
import { capitalised } from '../wording';

/** Ends with "to" or "the": the rest comes after a pause, or never. */
export function isUnfinished(text: string): boolean {
  return /(?:,|\b(?:to|the|an?|and|or|but|of|for|with|from|because|if|my|our|your|their|we|i|i['’]ll|we['’]ll)[.,]?)$/i.test(
    text,
  );
}

const joins = '(?:and|but|so|then|also)';
const called = `\\p{Lu}[\\p{L}'’-]+`;
/** Before "please", "and Tom, can you" and "so I'll". */
export const seam = new RegExp(
  [
    `(?:[,;] | (?=(?:${joins}|please) ))`,
    // "If he's ill, I'll go", and the places inside "and Tom, can you"
    '(?<!\\b(?:if|when|once|unless|until|after|as soon as) [^,;]*[,;]? )',
    `(?<!\\b${joins} )(?<!(?:[,;]|\\b${joins}) ${called}, )`,
    `(?=(?:${joins} )*(?:${[
      `(?:${called},? )?(?:please|(?:can|could|would|will) you)`,
      "[Ii](?:['’]ll| will|['’]m going to| am going to)",
      `${called}(?:['’]ll| will)`,
      "we(?:['’]ve| have)? (?:decided|agreed)",
    ].join('|')}) )`,
  ].join(''),
  'gu',
);

/** Errands that people name without a word around them: "buy stamps". */
const errands =
  'buy|order|book|call|ring|phone|text|email|e-mail|send|write to|write a|cancel|renew|return|pay|post|print|sign|collect|pick up|bring|fetch|fix|repair|clean|wash|water|feed|ask|tell|remind|invite|check|prepare|pack|finish|submit|register|reserve|download|install|update|apply';
/** With these too, "I'll …" is something to do. Whatever else people "will" do is talk: "I'll cry", "I'll be quick". */
const moreErrands =
  'add|arrange|bake|borrow|build|carry|catch|change|chase|choose|clear|confirm|contact|cook|copy|correct|cut|deliver|design|dig|draft|draw|drive|drop|enter|file|fill|find|forward|grab|hand|hang|mail|measure|message|move|open|organi[sz]e|paint|pick|pop|pull|put|raise|redo|remove|replace|report|review|rewrite|scan|schedule|set|shift|show|sort|stick|swap|switch|test|throw|tidy|translate|type|upload|write';
/** Verbs that do all sorts of things. */
const errandsInPhrases = [
  'do (?!(?:you|we|i|my best|the same|so|(?:the )?\\w+(?:day|st|nd|th))\\b)',
  'make(?! (?:it|that|one|sense)\\b)',
  'get(?! (?:back|to|there|into|started|going|used|it|that|this)\\b)',
  'give(?! (?:up|it an?)\\b)',
  'take (?:care|minutes|the|him|her|them|\\w+ (?:to|back|down|away|off|over))',
  'have (?:a (?:look|word|chat|go)|(?:it|them|that) (?:ready|done|finished|clean|up|in|out|back|by))\\b',
  'go (?:and|round|past|to (?!bed)|over|through)',
  'break \\w+ to ',
  'run (?:it|them|the|an?|off) ',
  'look (?:into|at|after|for|(?:it|them) \\w)',
  'let (?:\\w+ ){1,4}know|leave (?:the|an?|(?:it|them|him|her|you) (?:an?|on|in|at|by|with|for)) |see \\S+ about|sit down with|speak to|talk to|think about (?!it)|try (?:him|her|them)|keep an eye',
].join('|');
/** Done before the meeting is over, or never. */
const inTheRoom =
  /^(?:(?:tell|show|ask|remind) (?:you|us|one|a|them what)|(?:give|hand) (?:me|us)|ask (?:this|.*\bquestion)|confirm that|move (?:on|to my)|go to the next|do (?:something|earlier)|call (?:it|that|this)|find (?:it|that|myself)|write (?:it|that|this) (?:down|up)|put (?:it|that|this) (?:this|another) way|add (?:one|that|something)|run through|go through that|(?:speak|talk) to you|ask me|tell \w+ you said)\b/i;
const task = new RegExp(`^(?:(?:${errands}|${moreErrands}) |${errandsInPhrases})`, 'i');
/** "Ordering", "writing", "getting": as in "I'm ordering that tomorrow". */
const errandInHand = `(?:${`${errands}|${moreErrands}|get`.replace(/e(?=\||$)| [^|]*/g, '')})[a-z]?ing `;

/** Says what is to be done, up to its end. */
const isTask = (action: string) =>
  task.test(action) && !inTheRoom.test(action) && /^\p{L}{2,} \S/u.test(action) && !isUnfinished(action);

const pronoun =
  /\b(?:it|that|this|these|those|them|him|her|he|she|they|there|i|me|my|mine|you|yours?|us|myself|(?:ones?|both|more)(?=[.,]|$))\b/i;

/** "Order almonds" and "take the calls" do; "do it" and "ring down" don't. */
export function standsAlone(action: string): boolean {
  const [, object = ''] = /^\S+ (.*)$/s.exec(action) ?? [];
  return !pronoun.test(action) && (contentWords(object).length > 0 || /\b(?:the|an?) \w/i.test(object));
}

/** Also "you tell him": somebody else does. */
const declines = new RegExp(
  `\\bi (?:can['’]t|cannot|won['’]t be able|don['’]t (?:have|need) to|needn['’]t)\\b|\\bnot my \\w+\\b|(?:^|, )you (?:${errands})\\b`,
  'i',
);
const spares = new RegExp(
  `(?:^|[,.] )don['’]t (?:${errands}|${moreErrands})\\b(?!.*\\b(?:until|till|before|yet|old)\\b)|\\b(?:no need|never mind|i['’]d rather)\\b`,
  'i',
);

export function callsOff(text: string): 'speaker' | 'listener' | undefined {
  if (declines.test(text)) return 'speaker';
  return spares.test(text) ? 'listener' : undefined;
}

const adverbs = `(?:(?:also|then|just|quickly|definitely|personally|certainly|gladly|happily|still|probably|have to|need to|try to|try and|go and|go ahead and|make sure to|make sure (?:that )?(?:i|we|you)|now|please|all|both|first|actually|really|kindly|maybe|quietly|simply|always) )*`;

export const personName = `(\\p{L}[\\p{L}'’-]+(?: \\p{Lu}[\\p{L}'’-]+)?)`;
const start = `(?:^|[\\s,;–—-])`;

const errand = new RegExp(`^(?:(?:please|then|and|also) )*((?:${errands}) \\S.*)$`, 'is');
const calledTo = /^\p{Lu}[\p{L}'’-]+, (.+)$/su;
const politely = /^(.+?)(?:,? please\b|, (?:would|will|could) you\b)/is;
/** "You'll have the names by Friday." "I'm ordering that tomorrow." These are promises with a day, or a "from me". */
const otherPromise = new RegExp(
  `${start}(?:(?:you|they|he|she)(?:['’]ll| will) (?:have|get) (?:the|an?|my|all|your|it|them|that)\\b|you (?:have|get) it\\b|i['’]m ${errandInHand}(?=.*(?:day|to(?:night|morrow)|week|month)\\b)).+$`,
  'is',
);

const willDo = new RegExp(
  `${start}(?:i['’]ll|i will|i shall|i promised (?:\\S+ ){1,3}?(?:that )?i['’]d|i promised (?:\\S+ )?to|i am going to|i['’]m going to|i['’]m gonna|i (?:still |really )?(?:have|need) to|i must|i['’]ve (?:still )?got to|i['’]ve still to|i['’]d better) ${adverbs}(.+)$`,
  'isu',
);
/** An offer or a plan: it needs a day, or somebody who wants it done. */
const mayDo = new RegExp(
  `${start}(?:i can|i could|i should|i was going to|i['’]d (?:have|need) to|i['’]m happy to|i['’]d be happy to|let me|shall i|should i|i(?= (?!put |cut |set )(?:${errands}|${moreErrands}) (?!in |with |on |at ))) ${adverbs}(.+)$`,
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
  `(?:^|[\\s,;])(?:(?:please )?(?:do not|don['’]t) (?:let me )?forget to|(?:please )?remember to|remind me to|make sure (?:you|that you)|action item:|action(?: for \\S+)?:|to-?do:|next steps?(?: is to|:)) ${adverbs}(\\S.*)$`,
  'isu',
);

/** What follows these is no promise: "if", "he said", "whether". */
const hedges =
  /^or\b|\b(?:if|unless|whether|said|says|told|thought|promised|supposed|wish|when|where|why|how|who|what|which|that|until(?! then)|before|as long as|not sure|don['’]t think|like|as if|than)\b[^,;]*$|\b(?:if|unless|once|in case)\b/i;

/** "I write everything in Word." */
const habit =
  /^[^,]*\b(?:(?<!as )always|usually|normally|everything|(?:any|every|each) (?:time|day|week|month|year|morning|evening|night|\w+day)|all my)\b|, it \w+s\b/i;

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
    const isHabit = habit.test(words.slice(0, match?.index)) || (pattern === mayDo && habit.test(action));
    if (isHabit) return undefined;
    // "I have to go there anyway."
    if (!match || hedges.test(words.slice(0, match.index)) || /^[^,]*\banyway[.!]?$/i.test(action))
      return undefined;
    // "The dog I can draw": what it is about stands in front. "Two I can build in a week" is a guess.
    const isWhole = pattern === mayDo && /\p{L}$/u.test(words.slice(0, match.index));
    if (isWhole && /\bin (?:an?|\w+) (?:hour|day|week|month)s?\b/i.test(action)) return undefined;
    if (isTask(action))
      return { does: 'task', owner, action: isWhole ? words : shortAction(action), settled };
    // "I'll be in town, and I'll sign it."
    const second = pattern.exec(action)?.at(-1) ?? '';
    return isTask(second) ? { does: 'task', owner, action: shortAction(second), settled } : undefined;
  };
  const own = found(willDo, { who: 'speaker' }, true) ?? found(mayDo, { who: 'speaker' }, false);
  if (own) return own;
  const [promise] = otherPromise.exec(words) ?? [];
  if (promise && !hedges.test(words.slice(0, -promise.length))) {
    const isFirm = /\bfrom me\b|\bhave (?:the|my)\b/i.test(promise);
    return { does: 'task', owner: { who: 'speaker' }, action: shortAction(promise.trim()), settled: isFirm };
  }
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

/** Up to where the sentence turns to something else. */
function shortAction(action: string): string {
  const end =
    /[,;] (?:then|so|but|because|and then|if|which|since|otherwise|(?:and )?(?:i|we|you|he|she|they|it)\b|my \w+ (?:is|was|has|had|says|said)\b)|(?<!\b(?:by|until|till|before|since)),? then(?=$|[.!?])|\s(?:because|otherwise|anyway|so that (?:we|you|i)|so (?:i|we|you) can|but|and then|and (?:i|we|you)(?:['’]ll| will| can)|before (?:we|you|i|the \w+ starts)|then (?:we|you|i|it))\b|[.?!](?=\s|$)/i.exec(
      action,
    );
  return capitalised(
    (end ? action.slice(0, end.index) : action).replace(
      /(?: myself|,? for you|,? say|, (?:please|yes))?[,.]?\s*$/i,
      '',
    ),
  );
}
