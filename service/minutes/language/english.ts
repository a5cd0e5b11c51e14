// How English speakers promise, ask, decide and disagree, with punctuation or without it.
import { findEnglishDates } from './englishDates';
import { contentWords, stopWords } from './englishWords';
import type { SpokenLanguage, NameLookup, Owner, Reading, Relation, Reply } from './language';
import { capitalised } from '../wording';

/** What somebody does outside the meeting; "I'll say", "I'll be", "I'll start" happen in it or never. */
const actionPattern = `(?:send|write|draw|draft|prepare|update|review|check|fix|e-?mail|schedule|book|set up|create|finish|complete|share|post|publish|test|investigate|look into|follow up|contact|organi[sz]e|order|buy|ship|deploy|release|merge|file|collect|gather|confirm|reach out|remove|move|put together|put up|get|take care of|take over|take the|take on|handle|clean|build|design|document|arrange|submit|sign|talk to|talk with|speak to|speak with|call|phone|ping|ask|invite|pick up|bring|print|pay|register|reserve|research|analy[sz]e|measure|translate|fill in|fill out|fill|change|replace|install|upload|download|plan|compile|summari[sz]e|report|find out|find|renew|cancel|upgrade|hire|interview|read|add|run|make|do the|work on|return|hand in|study|practi[cs]e|tell|let)`;

/** The same verbs where they mean something that is over before the meeting is. */
const inTheRoom =
  /^(?:share my screen|write (?:that|it|this) (?:down|up here|on)|take (?:that|it|a|the (?:lead on this meeting|floor))\b|ask (?:you|a|one|another|the) |call (?:it|that|this|on) |add (?:one|something|that|to that|a (?:quick )?(?:point|thing))|make (?:it (?:quick|short)|a (?:point|comment|note of that)|one)|get (?:to|back to|there|into|started|going|it|used|on with)\b|run (?:through|over|out)|move (?:on|to|over|forward|ahead)|check (?:the chat|quickly|right now)|tell you|let you (?:go|all go|start|speak|talk|continue|take|have|answer)|find it (?:hard|easy)|read (?:it|that|this|them) out|do the (?:talking|same)|put (?:it|that|this) (?:this|another) way|work on (?:it|that)$)/;

/** "I'll do that" names no task; it answers one. */
const pointsBack =
  /^\S+(?: (?:up|out|in|on|into))?(?: (?:it|that|this|them|so|one|those))?(?: (?:too|as well|then|for you|now))*[.!]?$/;

const hedges =
  /\b(?:if|unless|whether|said|says|told|thought|promised|supposed|wish|when|where|why|how|who|what|which|that|until|before|as long as)\b[^,;]*$|\b(?:if|unless|once|in case)\b/;

const adverbPattern = `(?:(?:also|then|just|quickly|definitely|personally|certainly|gladly|still|have to|need to|try to|try and|go and|go ahead and|make sure to|now|please|all|both|first|actually|really|kindly) )*`;
const namePattern = `([\\p{L}][\\p{L}'’-]+(?: \\p{Lu}[\\p{L}'’-]+)?)`;

const promise = new RegExp(
  `(?:^|[\\s,;–—-])(?:(i['’]ll|i will|i am going to|i['’]m going to|i['’]m gonna|i have to|i need to|i must|i['’]ve got to)|(i can|i could|i should|i['’]d be happy to|i['’]m happy to)) ${adverbPattern}(${actionPattern}\\b.*)$`,
  'isu',
);
const request = new RegExp(`\\b(?:can|could|would|will) you ${adverbPattern}(${actionPattern}\\b.*)$`, 'isu');
const please = new RegExp(`(?:^|[,;] ?)please ${adverbPattern}(${actionPattern}\\b.*)$`, 'isu');
const personWill = new RegExp(
  `^${namePattern},? (?:will|is going to|needs to|has to|should|must|['’]ll|to) ${adverbPattern}(${actionPattern}\\b.*)$`,
  'isu',
);
const canPerson = new RegExp(
  `^(?:can|could|will|let|let['’]s have|maybe) ${namePattern} (?:can |could )?${adverbPattern}(${actionPattern}\\b.*)$`,
  'isu',
);
const groupMust = new RegExp(
  `(?:^|[\\s,;–—-])(we|you) (need to|have to|must|should|['’]?ve got to) ${adverbPattern}(${actionPattern}\\b.*)$`,
  'isu',
);
const reminder = new RegExp(
  `(?:^|[\\s,;])(?:(?:please )?(?:do not|don['’]t) forget to|(?:please )?remember to|make sure (?:to|you|that you|we)|action item:?|action:|to-?do:|next step(?:s)?(?: is to|:| is)) ${adverbPattern}(\\S.*)$`,
  'isu',
);

const decided =
  /\b(?:we|the (?:team|board|group|committee)|everyone)(?:['’]ve| have| has| had)?(?: (?:all|finally|now|just|also|already))*(?: (?:decided|agreed|settled|chose|chosen)| have decided)\b|\b(?:the|our|the final) decision (?:is|was)\b|\bwe(?:['’]re| are) (?:going|sticking|staying) with\b|\blet['’]s go with\b|\b(?:it|that)(?:['’]s| is) (?:settled|decided|agreed)\b/i;
const undecided =
  /\b(?:haven['’]t|have not|hasn['’]t|not|never|before|until|unless|once|when|if|whether|as soon as|after|had)\b[^,.;]*$/i;

const proposed =
  /^(?:let['’]s|let us|we['’]ll|we will|i (?:suggest|propose|['’]d suggest)|i['’]d (?:suggest|propose)) (.+)$/is;
const onlyProcess =
  /^(?:not )?(?:start(?:$| with| by| now| the meeting)|begin|see|say|move on|go on|go (?:around|through|back|to|over|ahead)|get (?:started|going|into|to|back|on)|take (?:a|that|this|it|one|questions)|talk|discuss|look|hear|wait|wrap|continue|jump|do (?:that|it|this|so)|assume|focus|be |hope|come|meet|keep|turn|face|pause|stop|end|have (?:a|some|another)|find out|check|lose|need|find|know|call it)/i;

const objects =
  /\bi (?:really |strongly |completely |totally |have to |must |respectfully )*(?:disagree|object)\b|\bi (?:don['’]t|do not) (?:agree|think (?:that['’]s|that is|this is|it['’]s|it is|so)(?: (?:true|right|fair|correct|a good idea|the right|wise))?)\b|\bthat['’]s (?:not true|not right|simply wrong|wrong)\b|\bi['’]m (?:strictly |totally )?against\b/i;

const risk =
  /\b(?:the|a|one|another|our|biggest|main|real|big) (?:\w+ )?risk(?: here)? (?:is|of|that)\b|\brisk (?:is|that)\b|\bi(?:['’]m| am) (?:\w+ )?(?:worried|concerned|afraid) (?:that|about|we)\b|\b(?:my|main|biggest|only) (?:worry|concern) is\b/i;
const issue =
  /\b(?:the|a|another|one|biggest|main|our) (?:\w+ )?(?:problem|issue|trouble) (?:is|with|here is)\b|\b(?:we|i) (?:had|have|got) (?:a|another|some|several|many) complaints?\b|\b(?:is|are) (?:broken|crashing|failing)\b|\bkeeps? (?:crashing|failing|breaking)\b|\bdoes(?:n['’]t| not) work\b/i;
const blocker =
  /\b(?:is|are|['’]m|['’]re|am|still) blocked (?:by|on|until|because)\b|\b(?:a|the|real) blocker\b/i;
const harmless =
  /\b(?:no|not|isn['’]t|aren['’]t|never|without|any|wasn['’]t|fixed|solved|resolved|no longer)\b[^,.;]*\b(?:risk|problem|issue|blocker|blocked|concerned|worried|broken|trouble|crashing|complaints?)\b|\b(?:problem|issue|risk) (?:is|was) (?:solved|fixed|gone)/i;

const excuse = new RegExp(
  `^${namePattern} (?:can['’]t|cannot|can not|couldn['’]t|won['’]t|will not) (?:make it|be here|join|come|attend|be with us)\\b|^${namePattern} is (?:out sick|off sick|sick|ill|on (?:holiday|vacation|leave|parental leave)|out of office|not here)\\b`,
  'iu',
);
const purpose =
  /\b(?:goal|purpose|aim|point|objective) (?:of|for) (?:this|the|today['’]s|our) (?:\w+ )?(?:meeting|call|session|talk|workshop|lecture|class|recording|interview|survey|visit|conversation)(?: today)? is (?:to )?(.+)$|^(?:today,? )(?:we|i)(?: want to| will| are going to| am going to|['’]ll|['’]re going to|['’]m going to| need to|['’]d like to) (?:talk about|discuss|look at|decide|go through|cover|learn about|speak about) (.+)$|^we(?:['’]re| are) here (?:today )?to (.+)$|^this is (?:the|our|a) (.*\b(?:meeting|call|workshop|lecture|class|session)\b.*)$/is;
const subject =
  /^(?:let['’]s|let us|we['’]ll|shall we|i['’]d like to|i want to|we should|now)(?: \w+)? ?(?:move on to|start with|begin with|go on to|go on with|continue with|turn to|talk about|jump to|get to) (.+)$|^(?:(?:the )?(?:last|next|first|second|third|fourth|final) (?:point|item|topic|thing|agenda item|subject)(?: on (?:the|our) (?:list|agenda))?|next up)(?:,| is|:) (.+)$/is;

const smallTalk =
  /^(?:(?:good )?(?:morning|afternoon|evening)|hello|hi|hey|bye|goodbye|thank|thanks|welcome|see you|have a (?:nice|good|great)|take care|that['’]s (?:everything|it|all|fine|great|good|exactly|right)|cheers|sorry|excuse me|nice to|any(?:thing else| other)|i(?:['’]m| am) (?:fine|good|here)|loud and clear|can (?:you|everyone|everybody|you all|you guys)(?: all)? (?:hear|see)|is everyone|are (?:we|you) (?:all )?(?:ready|there|here|recording)|how are you|good question|one (?:last|more|moment)|just a|give me a|wait|hang on|never ?mind|my pleasure|you['’]re welcome)\b/i;
const emptyQuestion =
  /\b(?:(?:any|other|more) questions|questions so far|make sense|anything else|what do you think|any thoughts|hear me|see my screen|shall we (?:start|begin|go|move|continue)|who wants to|ready)\b/i;

const asksUnmarked =
  /^(?:(?:and|so|but|okay|ok|then|well) )*(?:(?:what|when|where|who|why|how)(?:['’]s| is| are| do| does| did| will| would| can| could| should| was| were| happens| about| much| many| long| often| big)\b|(?:do|does|did|is|are|was|were|can|could|will|would|should|shall|have|has) (?:we|you|i|they|he|she|it|the|this|that|there|these|those|people|anyone|anybody|somebody)\b)/i;

const agrees =
  /^(?:yes|yeah|yep|yup|sure|okay|ok|agreed|i agree|deal|sounds (?:good|great|like a plan|right|fair)|perfect|great|good(?! (?:question|point|to know|luck|for you))|fine|will do|of course|absolutely|definitely|certainly|exactly|works for me|that works|i['’]m fine with|no problem|on it|happy to|done|right|wonderful|excellent|lovely|thank you|thanks|please do|makes sense|gladly|i['’]ll do (?:that|it)|i can do (?:that|it)|let['’]s do (?:that|it)|me too|same here|all right|alright|cool)\b/i;
const refuses =
  /^(?:no\b|nope|nah|sorry|unfortunately|i (?:can['’]t|cannot|won['’]t|don['’]t think|['’]d rather not)|i['’]m (?:not sure|afraid)|not (?:really|now|yet|this|next)|that won['’]t|but\b)|\bi can['’]t\b/i;
const doesNotKnow =
  /\b(?:i|we) (?:don['’]t|do not) (?:really |actually )?know\b|^no idea\b|\b(?:i|we) have no idea\b|\b(?:i['’]m|we['’]re) not (?:quite |really |completely )?sure\b|\b(?:i|we)['’]ll (?:find out|look into|check|have to (?:check|ask|see|find))|\bhard to say\b|\blet me (?:check|find|get back|think)|\bnobody (?:knows|has asked)\b|^good question[.!]?$|\bremains to be seen\b/i;

const quotable =
  /\b(?:never|always|nothing|nobody|most important|the key to|the whole point|(?:better|worse) than|not .+ but|every single|no .+ at all|the (?:best|hardest|worst)|remember that)\b/gi;

export const english: SpokenLanguage = {
  tag: 'en',
  deadlinesHeading: 'Coming up',
  wordSpace: ' ',
  tidy,
  withoutLeadIn,
  gist,
  contentWords,
  isQuestion: (text) => (/[.!?]["'”’)]*$/.test(text) ? /\?["'”’)]*$/.test(text) : asksUnmarked.test(text)),
  read,
  reply,
  answers,
  namesIn: (text) => {
    const names: string[] = [];
    for (const [, called, addressed] of text.matchAll(
      /\b(?:[Tt]hanks|[Tt]hank you|[Hh]i|[Hh]ey|[Hh]ello|[Ww]elcome|ask|tell|call|ping),? ([A-Z][a-z]{2,})\b|(?:^|[.!?,] |\b[Aa]nd )([A-Z][a-z]{2,}), (?=can|could|would|will|please|do |are |what|where|how|you )/g,
    ))
      names.push(called ?? addressed ?? '');
    return names;
  },
  findDates: findEnglishDates,
  relationIn,
  goalIn,
  strength: (text) => (text.match(quotable) ?? []).length,
  leansOnOthers: (text) =>
    /^(?:it|that|this|those|these|they|he|she|but|which|because|most of them|some of them|them|there|the same|another|you (?:are|were|can|have)|you['’](?:re|ve|ll)|i (?:can['’]t|won['’]t|don['’]t|see|guess|will|would)|i['’](?:ll|d))\b|^(?:yes|no|yeah),/i.test(
      text,
    ),
  describeShare: (percent, subjects) =>
    `Spoke ${percent}% of the time${subjects.length > 0 ? `, about ${english.list(subjects)}` : ''}`,
  list: (items) => items.join(', ').replace(/, ([^,]*)$/, ' and $1'),
};

function tidy(text: string): string {
  const spoken = text
    .replace(/(?:,\s*)?\b(?:um+|uh+|uhm|erm?|hmm+|mm+|mhm)\b[,.]?/gi, '')
    .replace(/,\s*(?:you know|i mean|like|sort of|kind of|basically|honestly)\s*,/gi, '')
    .replace(
      /,\s*(?:you know|i mean|or something|honestly|to be clear|to be honest|by the way)(?=[.?!]|$)/gi,
      '',
    )
    .replace(/^(?:you know|i mean|basically|like),\s*/i, '')
    .replace(/\b(i|we|the|a|to|and|you|it|is|of|in|so|but|they|he|she|for|with|on)(?:,?\s+\1\b)+/gi, '$1')
    .replace(/\s+/g, ' ')
    .replace(/ (?=[,.!?])/g, '')
    .replace(/^[\s,.]+/, '')
    .trim();
  // Recognisers that write no capitals leave "i" alone too.
  return capitalised(spoken.replace(/(?<![\p{L}\p{N}.'’-])i(?=$|[\s,.!?'’])/gu, 'I'));
}

const leadIn =
  /^(?:(?:okay|ok|yeah|um|uh|and|alright|all right|anyway|oh|hmm)\b[,.]?|(?:so|well|yes|right|great|good|perfect|now|sure|cool|fine|thanks|then|look|no|also|actually|again|wonderful|exactly|agreed|yep|first|first of all|tell me|honestly)[,.]|(?:yes|right|great|good|perfect|fine|well|thanks|then)(?= (?:so|then|we|let['’]s|the|i|if|that|that['’]s|it|it['’]s|loud) )|so(?= (?:first of all,|tell me,|(?:i|we|you|they|he|she|it|the|let|our|my|this|that|if|today|please|can|could|what|how|why|when|who)\b))|then(?= (?:let|we|i|that['’]s)\b)|i (?:think|guess|mean)(?: that)?(?= (?:i|we|you|they|he|she|it|the|our|this|that)\b))\s+/i;

function withoutLeadIn(text: string): string {
  let rest = text;
  for (let next = rest.replace(leadIn, ''); next !== rest && next; next = rest.replace(leadIn, ''))
    rest = next;
  return capitalised(rest);
}

const whoDecides = `(?:we|the (?:team|board|group|committee)|everyone)(?:['’]ve| have| has| had)?(?: (?:all|finally|now|just|also|already))*`;
const announces = new RegExp(
  `^(?:${whoDecides} (?:decided|agreed|chosen|chose)(?: to| that| on|(?= not to))|(?:the|our|the final) decision (?:is|was)(?: to| that)?|(?:it|that)['’]s (?:decided|settled|agreed)[:,]|let['’]s|we['’]ll|we will|(?:(?:the|one|another|a|our|my) )?(?:\\w+ )?(?:risk|worry|concern|problem|issue)(?: here)? is(?: that)?|(?:we|i) (?:had|have|got) (?:a|another|some|several|many) complaints? that|i(?:['’]m| am) (?:\\w+ )?(?:worried|concerned|afraid) that) (?=\\S+ \\S)`,
  'i',
);

function gist(text: string): string {
  return capitalised(withoutLeadIn(text).replace(announces, ''));
}

function read(text: string, nameOf: NameLookup): Reading {
  const words = withoutLeadIn(text);
  const asked = /\?["'”’)]*$/.test(text) || (!/[.!]["'”’)]*$/.test(text) && asksUnmarked.test(words));

  const asksSomebody = readRequest(words, nameOf);
  if (asksSomebody) return asksSomebody;
  if (smallTalk.test(words)) return { does: 'chat' };
  if (asked) {
    const vocative = new RegExp(`^${namePattern}, `, 'u').exec(words);
    const question = vocative && nameOf(vocative[1] ?? '') ? words.slice(vocative[0].length) : words;
    const empty = emptyQuestion.test(question) || contentWords(question).length === 0;
    return empty ? { does: 'chat' } : { does: 'ask' };
  }

  const absent = excuse.exec(words);
  const absentName = absent?.[1] ?? absent?.[2] ?? '';
  // "Users can't join" is a fault, "Lena can't join today" an apology.
  const isPerson = nameOf(absentName) !== undefined || /\b(?:today|this time|she|he)\b/i.test(words);
  if (absent && isPerson && !stopWords.has(absentName.toLowerCase()))
    return { does: 'excuse', name: absentName };
  const goal = purpose.exec(words);
  if (goal) {
    const [, aim = '', spokenAbout = '', reason = '', event = ''] = goal;
    // "Talk about the party" names a subject, "decide what to buy" doesn't.
    const [, named = ''] = /^(?:talk about|discuss|speak about) (.+)$/i.exec(aim || reason) ?? [];
    const stated = aim || spokenAbout || reason || event;
    const about = shortSubject(named || spokenAbout || event);
    const purposeOfAll = stated.replace(/\.$/, '').replace(/, and to (?=\w)/gi, ', and ');
    return { does: 'state purpose', purpose: capitalised(purposeOfAll), subject: about };
  }
  const next = subject.exec(words);
  if (next) return { does: 'open subject', subject: shortSubject(next[1] ?? next[2] ?? '') };

  const decision = decided.exec(words);
  // "We decided last month" doesn't say what.
  const saysWhat = contentWords(words).length > 0;
  if (decision && saysWhat && !undecided.test(words.slice(0, decision.index))) {
    const because =
      /,? (?:because|given that|since(?= (?:we|it|the|they|our|that|this)\b))(?: of)? (.+)$/i.exec(words);
    return {
      does: 'decide',
      decision: words.slice(
        // Without a full stop in between: "I see both sides so we've decided to …"
        /\b(?:so|and|then|but) $/i.test(words.slice(0, decision.index)) ? decision.index : 0,
        because?.index,
      ),
      reason: capitalised(because?.[1] ?? ''),
    };
  }
  if (objects.test(words)) return { does: 'object' };

  const task = readTask(words, nameOf);
  if (task) return task;
  if (!harmless.test(words)) {
    if (blocker.test(words)) return { does: 'warn', of: 'blocker' };
    if (risk.test(words)) return { does: 'warn', of: 'risk' };
    if (issue.test(words)) return { does: 'warn', of: 'issue' };
  }
  const proposal = proposed.exec(words);
  if (proposal && !onlyProcess.test(proposal[1] ?? '')) return { does: 'propose' };
  return define(words) ?? { does: 'tell' };
}

/** "Tom, can you …?", "Tom, please …", "please …". */
function readRequest(words: string, nameOf: NameLookup): Reading | undefined {
  const addressed =
    new RegExp(`^${namePattern}, `, 'u').exec(words) ??
    /^([\p{L}]+) (?=can you|could you|please|would you|will you)/iu.exec(words);
  const atTheEnd = new RegExp(`, ${namePattern}[?.]$`, 'u').exec(words);
  const name = nameOf(addressed?.[1] ?? '') ?? nameOf(atTheEnd?.[1] ?? '');
  const asked = request.exec(words) ?? please.exec(words);
  let action = asked?.[1];
  if (!action || !isTask(action)) return undefined;
  if (hedges.test(words.slice(0, asked?.index ?? 0).toLowerCase())) return undefined;
  if (atTheEnd && name) action = action.slice(0, action.lastIndexOf(','));
  const owner: Owner = name ? { who: 'person', name } : { who: 'listener' };
  return {
    does: 'task',
    owner,
    action: shortAction(action),
    settled: !words.endsWith('?') && name !== undefined,
  };
}

function readTask(words: string, nameOf: NameLookup): Reading | undefined {
  const own = promise.exec(words);
  if (own) {
    const action = own[3] ?? '';
    const hedged = hedges.test(words.slice(0, own.index).toLowerCase());
    if (!hedged && isTask(action))
      return {
        does: 'task',
        owner: { who: 'speaker' },
        action: shortAction(action),
        settled: own[1] !== undefined,
      };
  }
  const reminded = reminder.exec(words);
  if (reminded && !pointsBack.test(reminded[1] ?? ''))
    return { does: 'task', owner: { who: 'nobody' }, action: shortAction(reminded[1] ?? ''), settled: true };

  const named = personWill.exec(words) ?? canPerson.exec(words);
  const name = named && nameOf(named[1] ?? '');
  if (named && name && isTask(named[2] ?? ''))
    return {
      does: 'task',
      owner: { who: 'person', name },
      action: shortAction(named[2] ?? ''),
      settled: true,
    };

  const group = groupMust.exec(words);
  // "You should read it" is advice; with a date it is a request.
  const isAdvice =
    /^you should$/i.test(`${group?.[1]} ${group?.[2]}`) && findEnglishDates(words, 0).length === 0;
  if (
    group &&
    !isAdvice &&
    isTask(group[3] ?? '') &&
    !hedges.test(words.slice(0, group.index).toLowerCase())
  ) {
    const owner: Owner = group[1]?.toLowerCase() === 'you' ? { who: 'listener' } : { who: 'nobody' };
    return { does: 'task', owner, action: shortAction(group[3] ?? ''), settled: false };
  }
  return undefined;
}

function isTask(action: string): boolean {
  return !inTheRoom.test(action.toLowerCase()) && !pointsBack.test(action);
}

const nextSentence = new RegExp(
  ` (?:then (?:we|you|i|it)|(?:i['’]ll|i will|i can) ${actionPattern})\\b`,
  'i',
);

/** Up to where the sentence turns to something else. */
function shortAction(action: string): string {
  const end =
    /[,;] (?:then|so|but|because|and then|if|which|since|otherwise|(?:and )?(?:i|we|you|he|she|they|it)\b|my \w+ (?:is|was|has|had|says|said)\b)|\s(?:because|if|otherwise|anyway|so that (?:we|you|i)|so (?:i|we|you) can|but|and then|and (?:i|we|you)(?:['’]ll| will| can)|before (?:we|you|i|the \w+ starts))\b|[.?!]/i.exec(
      action,
    );
  const short = end ? action.slice(0, end.index) : action;
  // Nobody wrote a comma or a full stop where the next sentence begins.
  const next = /[.?!]/.test(action) ? -1 : short.search(nextSentence);
  return capitalised((next > 0 ? short.slice(0, next) : short).trim());
}

function shortSubject(words: string): string {
  const subject = words
    .replace(
      /^(?:the (?:next|first|second|third|last) (?:point|item|topic|thing)[,:]? ?(?:which is |is )?)/i,
      '',
    )
    .replace(/^(?:the|our|a|an|some) /i, '')
    .replace(/(?:[.,;:!?]| (?:and then|because|where|which|so|first|now|today|quickly)\b).*$/i, '')
    .trim();
  const mostWords = 7;
  return subject.split(' ').length > mostWords ? '' : subject;
}

function reply(text: string): Reply {
  const words = text.replace(/^(?:okay|ok|so|well|hmm|um|uh|oh|ah|ha|haha)[, ]+(?=\w)/i, '');
  if (doesNotKnow.test(words)) return 'does not know';
  if (refuses.test(words)) return 'refuses';
  return agrees.test(words) || agrees.test(text) ? 'agrees' : 'other';
}

function answers(question: string, words: string): boolean {
  const asked = question.toLowerCase();
  const said = words.toLowerCase();
  if (/\bwhy\b/.test(asked)) return /\b(?:because|since|so that|due to|reason)\b/.test(said);
  if (/\bhow (?:much|many|long|big|old|often|far)\b/.test(asked))
    return /\d|\b(?:one|two|three|four|five|six|seven|eight|nine|ten|twelve|twenty|thirty|forty|fifty|hundred|thousand|million|half|once|twice)\b/.test(
      said,
    );
  if (/\bwhen\b/.test(asked))
    return /\d|\b(?:in|on|at|by|after|before|until) (?:\w+ )?(?:\w+day|january|february|march|april|may|june|july|august|september|october|november|december|morning|week|month|year|spring|summer|autumn|fall|winter)\b|\btomorrow|today|tonight\b/.test(
      said,
    );
  if (
    /^(?:(?:and|so|but) )?(?:do|does|did|is|are|was|were|can|could|will|would|should|have|has)\b/.test(asked)
  )
    return /^(?:yes|yeah|no|yep|nope|of course|sure|not)\b/.test(said);
  const known = new Set(contentWords(question).map(({ key }) => key));
  return contentWords(words).some(({ key }) => known.has(key));
}

const notATerm =
  /^(?:this|that|these|those|it|he|she|they|we|you|i|there|here|what|which|who|where|when|how|why|one|my|your|our|their|his|her|everything|something|nothing|everybody|everyone|somebody|someone|nobody|all|both|most|some|another|and|but|if|so|because|not|today|tomorrow)\b/i;

function define(words: string): Reading | undefined {
  const named = /^(.{12,}?),? (?:is|are) called (?:an? |the )?((?:[\p{L}'’-]+ ){0,3}[\p{L}'’-]+)[.]?$/iu.exec(
    words,
  );
  const strict =
    /^((?:[\p{L}'’-]+ ){0,4}[\p{L}'’-]+) (?:is defined as|are defined as|means|refers to|stands for) (.+)$/iu.exec(
      words,
    );
  const loose =
    /^((?:[\p{L}'’-]+ ){0,4}[\p{L}'’-]+) (?:is|are) ((?:a|an|the) (?:\S+ ){4,}\S+)$/iu.exec(words) ??
    /^((?:[\p{L}'’-]+ ){0,2}[\p{L}'’-]+) are ((?:[\p{L}'’-]+ ){1,4}(?:that|which|who) (?:\S+ )+\S+)$/iu.exec(
      words,
    );
  const term = named?.[2] ?? strict?.[1] ?? loose?.[1];
  const meaning = named?.[1] ?? strict?.[2]?.replace(/^that /i, '') ?? loose?.[2];
  if (!term || !meaning || notATerm.test(term) || (named && notATerm.test(meaning))) return undefined;
  if (contentWords(term).length === 0) return undefined;
  const bare = capitalised(term.replace(/^(?:the|a|an) /i, ''));
  return { does: 'define', term: bare, meaning: capitalised(meaning), certain: (named ?? strict) !== null };
}

const roles: [Relation['is'], string][] = [
  ['spouse', 'wife|husband|spouse|fiancée?|girlfriend|boyfriend'],
  [
    'family',
    'mother|father|mum|mom|dad|sister|brother|daughter|son|aunt|uncle|cousin|grandmother|grandfather|grandma|grandpa|niece|nephew',
  ],
  ['friend', 'friend|best friend|neighbou?r|flatmate|roommate'],
  ['mentor', 'mentor|coach|teacher|professor|supervisor|tutor'],
  ['colleague', 'colleague|co-?worker|boss|manager|team lead|assistant|designer|developer|engineer|intern'],
  ['other', 'client|customer|lawyer|doctor|dentist|accountant|landlord|landlady|therapist'],
];
const rolePattern = `(${roles.map(([, words]) => words).join('|')})`;
const saidBefore = new RegExp(
  `\\b(?:[Mm]y|[Oo]ur) (?:new |old |former )?${rolePattern},? (\\p{Lu}[\\p{L}'’-]+(?: \\p{Lu}[\\p{L}'’-]+)?)`,
  'u',
);
const saidAfter = new RegExp(
  `\\b(\\p{Lu}[\\p{L}'’-]+(?: \\p{Lu}[\\p{L}'’-]+)?)(?:,| is| was) (?:my|our) (?:new |old |former )?${rolePattern}\\b`,
  'u',
);

function relationIn(text: string): Relation | undefined {
  const before = saidBefore.exec(text);
  const after = saidAfter.exec(text);
  const name = before?.[2] ?? after?.[1];
  const role = before?.[1] ?? after?.[2];
  if (!name || !role || stopWords.has(name.toLowerCase())) return undefined;
  const is = roles.find(([, words]) => new RegExp(`^(?:${words})$`).test(role))?.[0] ?? 'other';
  return { name, role, is };
}

function goalIn(text: string): { goal: string; isHabit: boolean } | undefined {
  const match =
    /\bmy (?:\w+ )?(?:goal|aim|resolution|ambition)(?: for [\w ]{3,20}| this year)? is (?:to )?(.+?)[.!]?$|\bi (?:really )?(?:want to|['’]d like to|would like to|plan to|hope to) ((?:learn|become|finish|lose|run a|write a|read more|get better at|improve my|quit|stop|start (?:running|learning|exercising)|exercise|speak) .+?)[.!]?$/i.exec(
      text,
    );
  const goal = match?.[1] ?? match?.[2];
  return goal
    ? { goal: capitalised(goal), isHabit: /\b(?:every|each|daily|weekly|a (?:day|week))\b/i.test(goal) }
    : undefined;
}
