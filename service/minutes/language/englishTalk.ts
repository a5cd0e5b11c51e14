// What an English sentence does in a conversation: promises, asks, proposes, settles, agrees.
import { amountsAndDaysIn, contentWords, stopWords } from './englishWords';
import { isOnlyNamed, readPurpose, readSubject } from './englishSubjects';
import { personName, readRequest, readTask } from './englishTasks';
import type { NameLookup, Reading, Reply } from './language';
import { capitalised } from '../wording';

const endsWithQuestionMark = /\?["'”’)]*$/;
const endsWithStop = /[.!?…]["'”’)]*$/;

/** Where nobody wrote a question mark. */
const asksUnmarked =
  /^(?:(?:and|so|but|okay|ok|then|well) )*(?:(?:what|when|where|who|why|how)(?:['’]s| is| are| do| does| did| will| would| can| could| should| was| were| happens| about| much| many| long| often| big)\b|(?:do|does|did|is|are|was|were|can|could|will|would|should|shall|have|has) (?:we|you|i|they|he|she|it|the|this|that|there|these|those|people|anyone|anybody|somebody)\b)/i;

export function isQuestion(text: string): boolean {
  return endsWithStop.test(text) ? endsWithQuestionMark.test(text) : asksUnmarked.test(text);
}

export const whoDecides = `(?:we|the (?:team|board|group|committee)|everyone)(?:['’]ve| have| has| had)?(?: (?:all|finally|now|just|also|already|then|therefore|hereby))*`;
const decided = new RegExp(
  `\\b(?:${[
    `${whoDecides} (?:decided|agreed|settled|chose|chosen)(?:: | (?=to |on |that |not |against |for |the |a ))`,
    `${whoDecides} have decided`,
    // "We agree that it's ugly" settles nothing, and "we decide on Friday" puts it off.
    `${whoDecides} (?:decides?|agrees?)(?:: | (?=(?:not )?to (?!disagree|some )))`,
    `${whoDecides} (?:decides? (?=that )|agrees? (?=on (?!most|many|some|every)|that .*\\b(?:will|shall|should|must|goes|stays|starts|moves|is (?:on|at|in))\\b))`,
    'it (?:was|has been) (?:decided|agreed) (?=that |to |not )',
    '(?:the|our|the final) decision(?:: | (?:is|was)\\b)',
    "we(?:['’]re| are) (?:going|sticking|staying) with\\b",
    "let['’]s go with\\b",
    "(?:it|that)(?:['’]s| is) (?:settled|decided|agreed|accepted)\\b(?! (?:by|in|as))",
    '(?:scrap|forget) what (?:i|we) said[:,] ',
  ].join('|')})`,
  'i',
);
const undecided =
  /\b(?:haven['’]t|have not|hasn['’]t|not|never|before|until|unless|once|when|if|whether|as soon as|after|had|i thought|did|maybe|perhaps|whatever|suppose)\b[^,.;]*$|["“][^"”]*$/i;

const offers =
  /^(?:then |so )?(?:let['’]s|let us|shall we|should we|why don['’]t we|what if we|how about|what about|can we say|say(?= (?:the|on|at|by|every|next|\d+)\b)|we['’]ll|we will|i['’]d (?:say|go for|suggest|propose|take|vote for|leave|do|make|keep|give|start|move|close)|i (?:suggest|propose|vote)|i think we(?:['’]ll| should| could| can)?|we could|we should|we can|maybe we(?: should| could)?|(?<=then |so )we(?:['’]re|['’]ll| are| will)?|that means we) (.+)$/is;
const assent =
  /^(?:(?:ah|oh|hmm?|well|yeah|yes|no|and|but|ugh|ok(?:ay)?|good|great|perfect|fine|right|all ?right|alright|sure|cool|deal|lovely|nice)\b[,.]? )*/i;
/** The meeting itself is no decision, nor is what people have, know or see. */
const noChoice =
  /^(?:(?:not|going to|gonna|just|now|also|all|both|first|then|only|still|really|maybe) )*(?:start(?:$|[.,]| with| by| now| the meeting)|begin|see|say|move (?:on|to)|go (?:on|around|through|back|to|over|ahead|down|into)|get (?:started|going|into|to|back|on|an?|that|this)|take (?:an? (?:look|break|short|quick|minute|vote)|questions)|keep (?:it (?:short|quick|brief)|going)|talk|discuss|look|hear|wait|continue|jump|assume|focus|be|been|hope|come|turn|pause|end|vote|decide|have|had|has|are|were|was|got|find|found|check|lose|need|know|think|thought|want|can|could|should|might|may|must|would|will|don['’]t|do not|didn['’]t|did|call it|try|imagine|went|saw|said|made|took|used|looked|came|always|never|usually|ask|agree|proceed|feel|you|i|it|they|he|she|there)\b/i;

const risk =
  /\b(?:the|a|one|another|our|biggest|main|real|big) (?:\w+ )?risk(?: here)? is\b|^i(?:['’]m| am) (?:\w+ )?(?:worried|concerned|afraid) that (?!i\b)/i;
const blocker = /\b(?:we(?:['’]re| are)|i(?:['’]m| am)|is|are) (?:still )?blocked (?:by|until)\b/i;

const excuse = new RegExp(
  `^${personName} (?:can['’]t|cannot|can not|couldn['’]t|won['’]t|will not) (?:make it|be here|join|come|attend|be with us)\\b|^${personName}(?: is|['’]s) (?:out sick|off sick|sick|ill|on (?:holiday|vacation|leave|parental leave)|out of office|not here|not coming)\\b`,
  'iu',
);
/** "Do we cancel?", "one euro or two?" */
const choice = /\b(?:we|or|which)\b/i;
const past = /\b(?:did|had|was|were|have (?:we|you))\b/i;

const smallTalk =
  /^(?:(?:good )?(?:morning|afternoon|evening)|hello|hi|hey|bye|goodbye|thank|thanks|welcome|see you|have a (?:nice|good|great)|take care|that['’]s (?:everything|it|all|us|the lot|fine|great|good|exactly|right)|cheers|sorry|excuse me|nice to|any(?:thing else| other)|i(?:['’]m| am) (?:fine|good|here)|loud and clear|can (?:you|everyone|everybody|you all|you guys)(?: all)? (?:hear|see)|is everyone|are (?:we|you) (?:all )?(?:ready|there|here|recording)|how are you|good question|one (?:moment|(?:last|more) (?:thing|question|point|second|minute))|just a|give me a|wait|hang on|never ?mind|my pleasure|you['’]re welcome)\b/i;
const emptyQuestion =
  /\b(?:(?:any|other|more) questions|questions so far|make sense|anything else|what do you think|any thoughts|hear me|see my screen|shall we (?:start|begin|go|move|continue|make a start)|who wants to|ready)\b/i;

const suggests = /^(?:what if (?:we|they|it)\b|(?:\w+, )?would .+ (?:hurt|kill|suit|bother)\b)/i;

export function readEnglish(text: string, words: string, nameOf: NameLookup): Reading {
  const asked = isQuestion(text);
  const asksSomebody = readRequest(words, asked, nameOf);
  if (asksSomebody) return asksSomebody;
  if (smallTalk.test(words)) return { does: 'chat' };
  const offer = offers.exec(text.replace(assent, ''));
  const isOffer = offer !== null && !noChoice.test(offer[1] ?? '');
  if (asked) {
    // "I could put a label on it?"
    const offered = /^(?:shall |should )?i\b/i.test(words) ? readTask(words, nameOf) : undefined;
    if (offered) return offered;
    // "Then the fifteenth?" "Curry, then, on Friday?" "Would ten pounds hurt anybody?"
    const isSuggested =
      (/^(?:so|then)\b|, then\b/i.test(text) && !asksUnmarked.test(text)) || suggests.test(words);
    const isNamed = amountsAndDaysIn(words).length > 0 && isOnlyNamed(words);
    if (isOffer || isSuggested || isNamed) return { does: 'propose', as: 'offer' };
    // "And if he can't?"
    if (/\bif\b/i.test(words)) return { does: 'ask', isChoice: false };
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
  const subject = readSubject(words);
  if (subject) return subject;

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
  if (isOffer) return { does: 'propose', as: 'offer' };
  return define(words) ?? { does: 'tell' };
}

const oh = `(?:(?:oh|ah|well|ugh|yes|yeah|okay|ok|hmm?|god|right|sure|then|so|no|i)[,.]? )*`;
const consents = new RegExp(
  `^${oh}(?:agreed|deal|done|sold|settled|go on then|(?:perfectly |seems )?fair(?: enough)?\\b(?! \\w)|acceptable|aye|plus one|second(?:ed)?|carried|(?:do|try|build|buy|sell|take|use|book|tick) it\\b(?! \\w)|suits me|works here|(?:works|fine|okay|good|all right) (?:for|by|with) (?:me|us)|i(?:['’]m| am) (?:in\\b(?! \\w)|fine with|happy with|okay with|good with) ?(?:that|it)?|no objections?|in favour|all for it|never again)\\b|\\bi (?:can|could) (?:live with|get behind|survive)\\b|^(?!i\\b).* i can do[.,!]?$`,
  'i',
);
const agrees = new RegExp(
  `^${oh}(?:please\\b(?! (?:don|no))|i agree|sounds (?:good|great|like a plan|right|fair)|perfect|great|fine|why not|same|me too|gladly|with pleasure|that works|no problem|happy to|on it|wonderful|excellent|lovely|brilliant|amazing|genius|clever|nice|good idea|i like (?:it|that)|i['’]d do that|let['’]s do (?:that|it)|do that|please do|i['’]ll do (?:that|it)|will do|leave it with me|i can do (?:that|it)|love it|all right|alright)\\b|^(?:the |a )?[\\w-]+(?: [\\w-]+)?(?:['’]s| is| are| would be| sounds| seems) (?:(?:much|so much|probably|actually) )?(?:better|fine|good|okay|perfect|great|enough|lovely|nice|fair|sensible)\\b|\\bthat i like\\b|\\bgood idea\\b|^(?:yes,? )?do[.,!]|^would you\\?|, please[.!]?$`,
  'i',
);
const nods =
  /^(?:(?:h+m+|oh|well|um)[,.]? )?(?:yes|absolutely|definitely|certainly|of course|exactly|makes sense|yeah|yep|yup|sure|okay|ok|good|right|cool|thanks?|thank you|mm-?hm+|uh-huh|true|i do|i will|i can|i could|i know)\b/i;
const refuses =
  /^(?:(?:oh|well|hmm?|okay|yeah|no)[,.]? )*(?:nope|nah|no way|no,? (?:please|thanks|let me|we|i|you|he|she|they|it|that|the|but)|sorry|unfortunately|i (?:can['’]t|cannot|won['’]t|don['’]t|['’]d rather|wouldn['’]t)|i['’]m (?:not|afraid|away|busy|at|against)|we can['’]t|not (?:really|now|yet|this|next|so|for)|that won['’]t|that['’]s (?:a lot|too|not|way|crazy|mad)|but\b(?! (?:okay|yes|sure|fine))|too \w+|hm+[.,]?$)|^no(?:, (?!fine|good|great|sure)\w+)?[.,!]?$|(?<!\bif )\bi can['’]t\b(?! wait)|\bi disagree\b|\bi don['’]t agree\b/i;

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
