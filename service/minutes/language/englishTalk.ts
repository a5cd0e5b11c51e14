// What an English sentence does in a conversation: promises, asks, proposes, settles, agrees.
import { amountsAndDaysIn, contentWords, stopWords, valuesIn } from './englishWords';
import type { NameLookup, Owner, Reading, Reply } from './language';
import { capitalised } from '../wording';

const endsWithQuestionMark = /\?["'”’)]*$/;
const endsWithStop = /[.!?…]["'”’)]*$/;

/** Ends with "to" or "the": the rest comes after a pause, or never. */
export function isUnfinished(text: string): boolean {
  return /(?:,|\b(?:to|the|an?|and|or|but|of|for|with|from|because|if|my|our|your|their|we|i|i['’]ll|we['’]ll)[.,]?)$/i.test(
    text,
  );
}

/** Where nobody wrote a question mark. */
const asksUnmarked =
  /^(?:(?:and|so|but|okay|ok|then|well) )*(?:(?:what|when|where|who|why|how)(?:['’]s| is| are| do| does| did| will| would| can| could| should| was| were| happens| about| much| many| long| often| big)\b|(?:do|does|did|is|are|was|were|can|could|will|would|should|shall|have|has) (?:we|you|i|they|he|she|it|the|this|that|there|these|those|people|anyone|anybody|somebody)\b)/i;

export function isQuestion(text: string): boolean {
  return endsWithStop.test(text) ? endsWithQuestionMark.test(text) : asksUnmarked.test(text);
}

/** What somebody says, thinks or does before the meeting is over: nothing that is left to do afterwards. */
const noTask = new RegExp(
  `^(?:${[
    'be|is|are|can|could|but|and|just|not|never|only|always|become|feel|see|say|think|know|believe|guess|assume|hope|wish|mean|imagine|remember|forget|want|need|like|love|prefer|agree|disagree|admit|vote|suggest|propose|bet|promise|thank',
    'live|die|miss|lose|stay|sit|stand|hear|listen|wait|stop|start|begin|continue|end|repeat|skip|jump|turn|keep|leave|let|try|use|help|hold',
    'go (?:on|ahead|first|for|with|through|over|back|home)|come|get (?:to|back|there|into|started|going|used|on|that|it|this)|move (?:on|to|over)|finish (?:up|off|now)',
    '(?:tell|show|give|ask) (?:you|us)|ask (?:one|a|another)|give (?:it|that|an?)|explain(?! (?:it|that|this) to)|mention|point|talk|speak|discuss|add|describe|read (?:it|that|this|out|the)|quote|answer|introduce|present|share|put (?:it|that|this) (?:this|another) way',
    'take (?:that|this|it|an?|one|your)|do (?:my best|the same|so)|do(?=[.!?]|$)|have|make (?:it|that|an?|one|sense)|call (?:it|that|this)|look|find (?:it|that|myself)|write (?:it|that|this) (?:down|up|on)',
  ].join('|')})\\b`,
  'i',
);

/** All the same something to do: "I'll take care of the keys", "I'll look into it". */
const task =
  /^(?:have a (?:look|word|chat)|have it|look (?:into|after)|take care|make an? (?!quick|point|comment)\w+|let (?:\w+ ){1,2}know|keep an eye|leave (?:the|an?) |give (?:him|her|them|\p{Lu}\w+)|find (?:out|some|an?)|talk to|speak to|get (?:back to|it (?:done|fixed)))\b/iu;

const adverbs = `(?:(?:also|then|just|quickly|definitely|personally|certainly|gladly|happily|still|probably|have to|need to|try to|try and|go and|go ahead and|make sure to|make sure (?:that )?(?:i|we|you)|now|please|all|both|first|actually|really|kindly|maybe|quietly|simply|always) )*`;

/** Says what is to be done, up to its end. */
const isTask = (action: string) =>
  (task.test(action) || !noTask.test(action)) && /^\p{L}{2,} \S/u.test(action) && !isUnfinished(action);

const name = `(\\p{L}[\\p{L}'’-]+(?: \\p{Lu}[\\p{L}'’-]+)?)`;
const start = `(?:^|[\\s,;–—-])`;

const willDo = new RegExp(
  `${start}(?:i['’]ll|i will|i promised (?:\\S+ ){1,3}?(?:that )?i['’]d|i promised (?:\\S+ )?to|i am going to|i['’]m going to|i['’]m gonna|i (?:still |really )?(?:have|need) to|i must|i['’]ve (?:still )?got to|i['’]ve still to|i['’]d better) ${adverbs}(.+)$`,
  'isu',
);
/** An offer or a plan: it needs a day, or somebody who wants it done. */
const mayDo = new RegExp(
  `${start}(?:i can|i could|i should|i was going to|i['’]d (?:have|need) to|i['’]m happy to|i['’]d be happy to|let me) ${adverbs}(.+)$`,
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
  `^${name},? (?:will|is going to|is gonna|needs to|has to|should|must|['’]ll|to) ${adverbs}(.+)$`,
  'isu',
);
const canPerson = new RegExp(
  `^(?:can|could|will|let|let['’]s have|maybe) ${name} (?:can |could )?${adverbs}(.+)$`,
  'isu',
);
/** Errands that people name without a word around them: "buy stamps". Other verbs look like nouns. */
const errand =
  /^(?:(?:please|then|and|also) )*((?:buy|order|book|call|ring|phone|text|email|e-mail|send|write to|write a|cancel|renew|return|pay|post|print|sign|collect|pick up|bring|fetch|fix|repair|clean|wash|water|feed|ask|remind|invite|check|prepare|pack|finish|submit|register|reserve|download|install|update|apply) \S.*)$/is;
const reminder = new RegExp(
  `(?:^|[\\s,;])(?:(?:please )?(?:do not|don['’]t) (?:let me )?forget to|(?:please )?remember to|remind me to|make sure (?:you|that you)|action item:|action:|to-?do:|next steps?(?: is to|:)) ${adverbs}(\\S.*)$`,
  'isu',
);

/** What follows these is no promise: "if", "he said", "whether". */
const hedges =
  /\b(?:if|unless|whether|said|says|told|thought|promised|supposed|wish|when|where|why|how|who|what|which|that|until(?! then)|before|as long as|not sure|don['’]t think|like|as if|than)\b[^,;]*$|\b(?:if|unless|once|in case)\b/i;

const decided =
  /\b(?:we|the (?:team|board|group|committee)|everyone)(?:['’]ve| have| has| had)?(?: (?:all|finally|now|just|also|already))*(?: (?:decided|agreed|settled|chose|chosen) (?=to |on |that |not |against |for |the |a )| have decided)\b|\b(?:the|our|the final) decision (?:is|was)\b|\bwe(?:['’]re| are) (?:going|sticking|staying) with\b|\blet['’]s go with\b|\b(?:it|that)(?:['’]s| is) (?:settled|decided|agreed|accepted)\b(?! (?:by|in|as))/i;
const undecided =
  /\b(?:haven['’]t|have not|hasn['’]t|not|never|before|until|unless|once|when|if|whether|as soon as|after|had|i thought|did)\b[^,.;]*$/i;

const offers =
  /^(?:then |so )?(?:let['’]s|let us|shall we|should we|why don['’]t we|what if we|how about|what about|can we say|say(?= (?:the|on|at|by|every|next|\d+)\b)|we['’]ll|we will|i['’]d (?:say|go for|suggest|propose|take|vote for|leave|do|make|keep|give|start|move|close)|i (?:suggest|propose|vote)|i think we(?:['’]ll| should| could| can)?|we could|we should|we can|maybe we(?: should| could)?|(?<=then |so )we(?:['’]re|['’]ll| are| will)?|that means we) (.+)$/is;
const assent =
  /^(?:(?:ah|oh|hmm?|well|yeah|yes|no|and|but|ugh|ok(?:ay)?|good|great|perfect|fine|right|all ?right|alright|sure|cool|deal|lovely|nice)\b[,.]? )*/i;
/** The meeting itself is no decision, nor is what people have, know or see. */
const noChoice =
  /^(?:(?:not|going to|gonna|just|now|also|all|both|first|then|only|still|really|maybe) )*(?:start(?:$|[.,]| with| by| now| the meeting)|begin|see|say|move (?:on|to)|go (?:on|around|through|back|to|over|ahead|down|into)|get (?:started|going|into|to|back|on|an?|that|this)|take (?:an? (?:look|break|short|quick|minute|vote)|questions)|keep (?:it (?:short|quick|brief)|going)|talk|discuss|look|hear|wait|continue|jump|assume|focus|be|been|hope|come|turn|pause|end|vote|decide|have|had|has|are|were|was|got|find|found|check|lose|need|know|think|thought|want|can|could|should|might|may|must|would|will|don['’]t|do not|didn['’]t|did|call it|try|imagine|went|saw|said|made|took|used|looked|came|always|never|usually|ask|agree|proceed|feel|you|i|it|they|he|she|there)\b/i;

/** "Okay, two euros." "Then six." "No. The expensive one." */
const concludes =
  /^(?:(?:ah|oh|hmm?|well|yeah|yes|and|but|ugh|ha)[,.]? )*(?:ok(?:ay)?|good|great|perfect|fine|right|all ?right|alright|sure|cool|deal|lovely|nice|no(?=\.)|then)\b[,.]? (?:(?:so|then|yes|we say|(?<=then )it['’]s)[,.]? )*(?=\S)/i;
const concludesAtTheEnd =
  /^(?!.*\b(?:and|but|until|since|just|back|by) then\.?$).+(?:,? then|,? it is|,? and that['’]s (?:it|that))[.!]?$/i;
/** A choice is put into few words: without somebody who does something. */
const doing =
  /\b(?:i|you|he|she|it|they|we|there|who|what|this|that|is|are|was|were|am|has|have|had|do|does|did|can|could|will|would|should|may|might|must|thanks?|next|question|sorry|point|slide|anyway|bye|now|moving|see|go|look|wait)\b|['’](?:s|re|ve|ll|m|d)\b/i;

const risk =
  /\b(?:the|a|one|another|our|biggest|main|real|big) (?:\w+ )?risk(?: here)? is\b|^i(?:['’]m| am) (?:\w+ )?(?:worried|concerned|afraid) that (?!i\b)/i;
const blocker = /\b(?:we(?:['’]re| are)|i(?:['’]m| am)|is|are) (?:still )?blocked (?:by|until)\b/i;

const excuse = new RegExp(
  `^${name} (?:can['’]t|cannot|can not|couldn['’]t|won['’]t|will not) (?:make it|be here|join|come|attend|be with us)\\b|^${name}(?: is|['’]s) (?:out sick|off sick|sick|ill|on (?:holiday|vacation|leave|parental leave)|out of office|not here|not coming)\\b`,
  'iu',
);
const purpose =
  /\b(?:goal|purpose|aim|point|objective) (?:of|for) (?:this|the|today['’]s|our) (?:\w+ )?(?:meeting|call|session|talk|workshop|lecture|class|recording|interview|survey|visit|conversation)(?: today)? is (?:to )?(.+)$|^(?:today,? )(?:we|i)(?: want to| will| are going to| am going to|['’]ll|['’]re going to|['’]m going to| need to|['’]d like to) (?:talk about|discuss|look at|decide|go through|cover|learn about|speak about) (.+)$|^we(?:['’]re| are) here (?:today )?to (.+)$|^this is (?:the|our|a) (.*\b(?:meeting|call|workshop|lecture|class|session)\b.*)$/is;
const subject =
  /^(?:let['’]s|let us|we['’]ll|shall we|i['’]d like to|i want to|we should|now)(?: \w+)? ?(?:move on to|start with|begin with|go on to|go on with|continue with|turn to|talk about|jump to|get to) (.+)$|^(?:(?:the )?(?:last|next|first|second|third|fourth|final) (?:point|item|topic|thing|agenda item|subject)(?: on (?:the|our) (?:list|agenda))?|next up)(?:,| is|:) (.+)$/is;

/** "Do we cancel?", "one euro or two?" */
const choice = /\b(?:we|or|which)\b/i;
const past = /\b(?:did|had|was|were|have (?:we|you))\b/i;

const smallTalk =
  /^(?:(?:good )?(?:morning|afternoon|evening)|hello|hi|hey|bye|goodbye|thank|thanks|welcome|see you|have a (?:nice|good|great)|take care|that['’]s (?:everything|it|all|fine|great|good|exactly|right)|cheers|sorry|excuse me|nice to|any(?:thing else| other)|i(?:['’]m| am) (?:fine|good|here)|loud and clear|can (?:you|everyone|everybody|you all|you guys)(?: all)? (?:hear|see)|is everyone|are (?:we|you) (?:all )?(?:ready|there|here|recording)|how are you|good question|one (?:moment|(?:last|more) (?:thing|question|point|second|minute))|just a|give me a|wait|hang on|never ?mind|my pleasure|you['’]re welcome)\b/i;
const emptyQuestion =
  /\b(?:(?:any|other|more) questions|questions so far|make sense|anything else|what do you think|any thoughts|hear me|see my screen|shall we (?:start|begin|go|move|continue|make a start)|who wants to|ready)\b/i;

export function readEnglish(text: string, words: string, nameOf: NameLookup): Reading {
  const asked = isQuestion(text);
  const asksSomebody = readRequest(words, asked, nameOf);
  if (asksSomebody) return asksSomebody;
  if (smallTalk.test(words)) return { does: 'chat' };
  const offer = offers.exec(text.replace(assent, ''));
  const isOffer = offer !== null && !noChoice.test(offer[1] ?? '');
  if (asked) {
    if (isOffer) return { does: 'propose', as: 'offer' };
    if (isChosen(words) && amountsAndDaysIn(words).length > 0) return { does: 'propose', as: 'choice' };
    const empty = emptyQuestion.test(words) || contentWords(words).length === 0;
    return empty ? { does: 'chat' } : { does: 'ask', isChoice: choice.test(words) && !past.test(words) };
  }

  const absent = excuse.exec(words);
  const absentName = absent?.[1] ?? absent?.[2] ?? '';
  // "Users can't join" is a fault, "Lena can't join today" an apology.
  const isPerson = nameOf(absentName) !== undefined || /\b(?:today|this time|she|he|his|her)\b/i.test(words);
  if (absent && isPerson && !stopWords.has(absentName.toLowerCase()))
    return { does: 'excuse', name: absentName };
  const stated = readPurpose(words);
  if (stated) return stated;
  const next = subject.exec(words);
  if (next) return { does: 'open subject', subject: shortSubject(next[1] ?? next[2] ?? '') };

  const decision = decided.exec(words);
  // "We decided last month" doesn't say what.
  if (decision && contentWords(words).length > 0 && !undecided.test(words.slice(0, decision.index))) {
    const because =
      /,? (?:because|given that|since(?= (?:we|it|the|they|our|that|this)\b))(?: of)? (.+)$/i.exec(words);
    // Without a full stop in between: "I see both sides so we've decided to …"
    const follows = /\b(?:so|and|then|but) $/i.test(words.slice(0, decision.index));
    return {
      does: 'decide',
      decision: words.slice(follows ? decision.index : 0, because?.index),
      reason: capitalised(because?.[1] ?? ''),
    };
  }
  const own = readTask(words, nameOf);
  if (own) return own;
  if (blocker.test(words)) return { does: 'warn', of: 'blocker' };
  if (risk.test(words) && !/\bno\b/i.test(words)) return { does: 'warn', of: 'risk' };
  const firmly = concludes.test(text) || concludesAtTheEnd.test(text) || /^let/i.test(words);
  if (isOffer) return { does: 'propose', as: firmly && !/^i\b/i.test(words) ? 'conclusion' : 'offer' };
  if (firmly && isChosen(text.replace(concludes, ''))) return { does: 'propose', as: 'choice' };
  return define(words) ?? { does: 'tell' };
}

/** "Two euros a ticket", "closed, except on Monday". */
function isChosen(words: string): boolean {
  const [first = ''] = words.split(/[,;]| and | but |,? it is\b/);
  return (
    valuesIn(first).length > 0 &&
    !doing.test(isQuestion(words) ? words : first) &&
    replyInEnglish(words) === 'other'
  );
}

function readPurpose(words: string): Reading | undefined {
  const goal = purpose.exec(words);
  if (!goal) return undefined;
  const [, aim = '', spokenAbout = '', reason = '', event = ''] = goal;
  // "Talk about the party" names a subject, "decide what to buy" doesn't.
  const [, named = ''] = /^(?:talk about|discuss|speak about) (.+)$/i.exec(aim || reason) ?? [];
  const stated = aim || spokenAbout || reason || event;
  const about = shortSubject(named || spokenAbout || event);
  const purposeOfAll = stated.replace(/\.$/, '').replace(/, and to (?=\w)/gi, ', and ');
  return { does: 'state purpose', purpose: capitalised(purposeOfAll), subject: about };
}

/** "Tom, can you …?", "can you …, Tom?", "please …". */
function readRequest(words: string, asked: boolean, nameOf: NameLookup): Reading | undefined {
  const addressed =
    new RegExp(`^${name}, `, 'u').exec(words) ??
    /^(\p{L}+) (?=can you|could you|please|would you|will you)/iu.exec(words);
  const atTheEnd = new RegExp(`, ${name}[?.!]*$`, 'u').exec(words);
  const called = nameOf(addressed?.[1] ?? '') ?? nameOf(atTheEnd?.[1] ?? '');
  const found = request.exec(words) ?? please.exec(words);
  let action = found?.[1];
  if (!found || !action || !isTask(action) || hedges.test(words.slice(0, found.index))) return undefined;
  if (atTheEnd && nameOf(atTheEnd[1] ?? '')) action = action.slice(0, action.lastIndexOf(','));
  const owner: Owner = called ? { who: 'person', name: called } : { who: 'listener' };
  return { does: 'task', owner, action: shortAction(action), settled: !asked && called !== undefined };
}

function readTask(words: string, nameOf: NameLookup): Reading | undefined {
  const found = (pattern: RegExp, owner: Owner, settled: boolean): Reading | undefined => {
    const match = pattern.exec(words);
    const action = match?.at(-1) ?? '';
    if (!match || !isTask(action) || hedges.test(words.slice(0, match.index))) return undefined;
    return { does: 'task', owner, action: shortAction(action), settled };
  };
  const own = found(willDo, { who: 'speaker' }, true) ?? found(mayDo, { who: 'speaker' }, false);
  if (own) return own;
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
    /[,;] (?:then|so|but|because|and then|if|which|since|otherwise|(?:and )?(?:i|we|you|he|she|they|it)\b|my \w+ (?:is|was|has|had|says|said)\b)|,? then(?=$|[.!?])|\s(?:because|otherwise|anyway|so that (?:we|you|i)|so (?:i|we|you) can|but|and then|and (?:i|we|you)(?:['’]ll| will| can)|before (?:we|you|i|the \w+ starts)|then (?:we|you|i|it))\b|[.?!](?=\s|$)/i.exec(
      action,
    );
  return capitalised((end ? action.slice(0, end.index) : action).trim());
}

function shortSubject(words: string): string {
  const about = words
    .replace(
      /^(?:the (?:next|first|second|third|last) (?:point|item|topic|thing)[,:]? ?(?:which is |is )?)/i,
      '',
    )
    .replace(/^(?:the|our|a|an|some) /i, '')
    .replace(/(?:[.,;:!?]| (?:and then|because|where|which|so|first|now|today|quickly)\b).*$/i, '')
    .trim();
  const mostWords = 7;
  const isWhole = !/(?:^|\s)(?:an?|the|for|of|to|with|on|in|and|or|our|my|your|mr|ms|mrs|dr)$/i.test(about);
  return isWhole && contentWords(about).length > 0 && about.split(' ').length <= mostWords ? about : '';
}

const oh = `(?:(?:oh|ah|well|ugh|yes|yeah|okay|ok|hmm?|god|right|sure|then|so|no|i)[,.]? )*`;
const consents = new RegExp(
  `^${oh}(?:agreed|deal|done|sold|go on then|fair enough|(?:works|fine|okay|good|all right) (?:for|by|with) (?:me|us)|i(?:['’]m| am) (?:fine|happy|okay|good) with (?:that|it)|no objections?|in favour|all for it|never again)\\b|\\bi can live with\\b`,
  'i',
);
const agrees = new RegExp(
  `^${oh}(?:i agree|sounds (?:good|great|like a plan|right|fair)|perfect|great|fine|why not|same|me too|gladly|with pleasure|that works|no problem|happy to|on it|wonderful|excellent|lovely|brilliant|amazing|clever|nice|good idea|i like (?:it|that)|i['’]d do that|let['’]s do (?:that|it)|do that|do it|please do|i['’]ll do (?:that|it)|will do|leave it with me|i can do (?:that|it)|love it|all right|alright)\\b|^(?:the |a )?[\\w-]+(?: [\\w-]+)?(?:['’]s| is| are| would be| sounds) (?:better|fine|good|okay|perfect|great|enough|lovely)\\b|\\bthat i like\\b|\\bgood idea\\b`,
  'i',
);
const nods =
  /^(?:yes|absolutely|definitely|certainly|of course|exactly|makes sense|yeah|yep|yup|sure|okay|ok|good|right|cool|thanks?|thank you|mm-?hmm|uh-huh|true|i do|i will|i can|i could|i know)\b/i;
const refuses =
  /^(?:(?:oh|well|hmm?|okay|yeah|no)[,.]? )*(?:nope|nah|no way|no,? (?:please|thanks|we|i|you|he|she|they|it|that|the|but)|sorry|unfortunately|i (?:can['’]t|cannot|won['’]t|don['’]t|['’]d rather|wouldn['’]t)|i['’]m (?:not|afraid|away|busy|at|against)|we can['’]t|not (?:really|now|yet|this|next|so|for)|that won['’]t|that['’]s (?:a lot|too|not|way|crazy|mad)|but\b|too \w+|hm+[.,]?$)|^no[.,!]?$|\bi can['’]t\b(?! wait)|\bi disagree\b|\bi don['’]t agree\b/i;

export function replyInEnglish(text: string): Reply {
  if (refuses.test(text)) return 'refuses';
  if (consents.test(text)) return 'consents';
  if (agrees.test(text)) return 'agrees';
  return nods.test(text) ? 'nods' : 'other';
}

const notATerm =
  /^(?:this|that|these|those|it|he|she|they|we|you|i|there|here|what|which|who|where|when|how|why|one|my|your|our|their|his|her|everything|something|nothing|everybody|everyone|somebody|someone|nobody|all|both|most|some|another|and|but|if|so|because|not|today|tomorrow)\b/i;

/** "X means …", "… is called X". */
function define(words: string): Reading | undefined {
  const named = /^(.{12,}?),? (?:is|are) called (?:an? |the )?((?:[\p{L}'’-]+ ){0,3}[\p{L}'’-]+)[.]?$/iu.exec(
    words,
  );
  const stated =
    /^((?:[\p{L}'’-]+ ){0,4}[\p{L}'’-]+) (?:is defined as|are defined as|means|refers to|stands for) (.+)$/iu.exec(
      words,
    );
  const term = named?.[2] ?? stated?.[1];
  const meaning = named?.[1] ?? stated?.[2]?.replace(/^that /i, '');
  if (!term || !meaning || notATerm.test(term) || (named && notATerm.test(meaning))) return undefined;
  if (contentWords(term).length === 0) return undefined;
  const bare = capitalised(term.replace(/^(?:the|a|an) /i, ''));
  return { does: 'define', term: bare, meaning: capitalised(meaning) };
}
