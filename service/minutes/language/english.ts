// How English speakers promise, ask, decide and disagree, with punctuation or without it.
import { findEnglishDates } from './englishDates';
import { choicesIn, contentWords, stopWords, valuesIn } from './englishWords';
import { isQuestion, readEnglish, replyInEnglish, whoDecides } from './englishTalk';
import { headingIn } from './englishSubjects';
import { callsOff, isUnfinished, seam, standsAlone } from './englishTasks';
import type { SpokenLanguage, Relation } from './language';
import { capitalised } from '../wording';

export const english: SpokenLanguage = {
  tag: 'en',
  deadlinesHeading: 'Coming up',
  wordSpace: ' ',
  tidy,
  withoutLeadIn,
  gist,
  contentWords,
  isQuestion,
  isUnfinished,
  seam,
  read: (text, nameOf) => readEnglish(text, withoutLeadIn(text), nameOf),
  reply: replyInEnglish,
  callsOff,
  headingIn: (text) => {
    const named = headingIn(text);
    // "Brilliant."
    return replyInEnglish(named) === 'other' ? named : '';
  },
  namesIn: (text) => {
    const names: string[] = [];
    for (const [, called, addressed] of text.matchAll(
      /\b(?:[Tt]hanks|[Tt]hank you|[Hh]i|[Hh]ey|[Hh]ello|[Ww]elcome|ask|tell|call|ping),? ([A-Z][a-z]{2,})\b|(?:^|[.!?,] |\b[Aa]nd )([A-Z][a-z]{2,}), (?=can|could|would|will|please|do |don['’]t |are |what|where|how|you )/g,
    ))
      names.push(called ?? addressed ?? '');
    return names;
  },
  findDates: findEnglishDates,
  relationIn,
  goalIn,
  leansOnOthers: (text) =>
    /^(?:it|that|this|those|these|they|he|she|but|which|because|most of them|some of them|them|there|the same|another|you (?:are|were|can|have)|you['’](?:re|ve|ll)|i (?:can['’]t|won['’]t|don['’]t|see|guess|will|would)|i['’](?:ll|d))\b|^(?:yes|no|yeah),/i.test(
      text,
    ),
  pointsBack,
  standsAlone,
  valuesIn,
  choicesIn,
  describeShare: (percent) => `Spoke ${percent}% of the time`,
  list: (items) => items.join(', ').replace(/, ([^,]*)$/, ' and $1'),
};

const pronoun =
  /\b(?:until then|it|that(?= (?:one|too|then|tomorrow|today|tonight|now|by|on|in|to|for|with)\b|[.,!?]|$)|this(?=[.,!?]|$)|these(?=[.,!?]|$)|those(?=[.,!?]|$)|them|him|her(?! (?!(?:this|to|at|on|in|for|by|if|when|and|tonight|today|tomorrow)\b)\p{L})|he|she|they|there(?! (?:is|are|was|were)\b)|both|ones?(?=[.,!?]|$))\b/iu;

/** "I'll tell Tom that he is late" names him itself. */
function pointsBack(text: string): boolean {
  const found = pronoun.exec(text);
  return (
    found !== null && !contentWords(text.slice(0, found.index).toLowerCase()).some(({ isThing }) => isThing)
  );
}

function tidy(text: string): string {
  const spoken = text
    .replace(/(?:,\s*)?\b(?:um+|uh+|uhm|erm?|hmm+|mm+|mhm)\b(?!-)[,.]?/gi, '')
    .replace(/,\s*(?:you know|like|sort of|kind of|basically|honestly)\s*,/gi, '')
    // Whoever says it starts anew.
    .replace(/,\s*i mean\s*,/gi, ',')
    .replace(
      /,\s*(?:you know|i mean|or something|honestly|to be clear|to be honest|by the way)(?=[.?!]|$)/gi,
      '',
    )
    .replace(/^(?:you know|i mean|basically|like),\s*/i, '')
    .replace(
      /\b(i|we|the|a|to|and|you|it|is|of|in|so|but|they|he|she|for|with|on|if|this|(?:it|that|there|i|we|you|they)['’]\w+)(?:,?\s+\1\b(?!['’]))+/gi,
      '$1',
    )
    .replace(/\s+/g, ' ')
    .replace(/ (?=[,.!?])/g, '')
    .replace(/^[\s,.]+/, '')
    .trim();
  // Recognisers that write no capitals leave "i" alone too.
  return capitalised(spoken.replace(/(?<![\p{L}\p{N}.'’-])i(?=$|[\s,.!?'’])/gu, 'I'));
}

const leadIn =
  /^(?:(?:okay|ok|yeah|um|uh|and|but|alright|all right|anyway|ah|oh|hmm)\b[,.]?|(?:so|well|yes|right|great|good|perfect|now|sure|cool|fine|thanks|then|look|no|also|actually|again|wonderful|exactly|agreed|yep|first|first of all|tell me|honestly)[,.]|(?:yes|right|great|good|perfect|fine|well|thanks|then)(?= (?:so|then|we|let['’]s|the|i|if|that|that['’]s|it|it['’]s|loud) )|so(?= (?:first of all,|tell me,|(?:i|we|you|they|he|she|it|the|let|our|my|this|that|if|today|please|can|could|what|how|why|when|who)\b))|then(?= (?:let|we|i|that['’]s)\b)|i (?:think|guess|mean)(?: that)?(?= (?:i|we|you|they|he|she|it|the|our|this|that)\b))\s+/i;

function withoutLeadIn(text: string): string {
  let rest = text;
  for (let next = rest.replace(leadIn, ''); next !== rest && next; next = rest.replace(leadIn, ''))
    rest = next;
  return capitalised(rest);
}

const announces = new RegExp(
  `^(?:${whoDecides} (?:decide[ds]?|agree[ds]?|chosen|chose)(?: to| that| on|:|(?= not to))|it (?:was|has been) (?:decided|agreed)(?: to| that|(?= not to))|(?:the|our|the final) decision(?::| (?:is|was)(?: to| that)?)|(?:it|that)['’]s (?:decided|settled|agreed)[:,]|(?:scrap|forget) what (?:i|we) said[:,]|(?:then |so )?(?:let['’]s|we['’]ll|we will|i['’]d (?:say|go for|suggest|propose|vote for)|i (?:suggest|propose)|i think we(?: should|['’]ll)?|how about|what about|shall we|can we say)|(?:(?:the|one|another|a|our|my) )?(?:\\w+ )?(?:risk|worry|concern|problem|issue)(?: here)? is(?: that)?|(?:we|i) (?:had|have|got) (?:a|another|some|several|many) complaints? that|i(?:['’]m| am) (?:\\w+ )?(?:worried|concerned|afraid) that) (?=\\S+ \\S)`,
  'i',
);

function gist(text: string): string {
  const all = withoutLeadIn(text);
  const short = all.replace(announces, '');
  // "Have that" says less than "let's have that".
  const said = standsAlone(short) ? short : all;
  return capitalised(said.replace(/^(?:then|so),? |,(?: then| yes| yep| please| though)+[.!]?$/gi, ''));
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
