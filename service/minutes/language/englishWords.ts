// Which words of an English sentence tell what it is about.
import type { Sort, Word } from './language';

/**
 * Looked up in lower case with straight apostrophes, so an entry with a capital or a curly ’ would
 * never be found. Repeats do no harm in a Set.
 */
export const stopWords = new Set(
  `a o'clock about above after again ago all almost already also always am an and another any anybody anyone anything are aren't around as ask
  at away back be because call calls been before being below between both but by came can can't come comes coming could couldn't day days did
  didn't do does doesn't doing don't done down each either else enough even ever every everybody everyone everything exactly far few
  first for from get gets getting give go goes going gone good got great had has have haven't having he he'd he'll he's hello her here hers
  him his how however i i'd i'll i'm i've if in instead into is isn't it it'd it'll it's its just keep kind know last later least less let let's
  like little look looking lot lots made make makes making many may maybe me mean means might mine minutes moment more most much must
  my need needs never new next nice no nobody none nor not nothing now of off often oh ok okay on once one ones only or other others our ours
  out over own part people perhaps please point possible pretty probably put quite rather really right said same saw say saying says second see
  seen shall she she'd she'll she's should shouldn't since so some somebody someone something sometimes somewhere soon sorry sort stands stay stays still
  such sure take takes taking talk tell than thank thanks that that's the their theirs them then there there's these they they'd they'll
  they're they've thing things think third this those though through time times to today together told tomorrow eleven twelve thirteen fourteen fifteen sixteen twenty thirty forty fifty sixty seventy eighty ninety too took toward tried try trying two
  under until up us use used very wait want wants was wasn't way we we'd we'll we're we've week weeks well went were weren't what what's
  when where whether which while who whole whose why will with within without won't work works would wouldn't yeah year years yes yesterday
  yet you you'd you'll you're you've your yours three four five six seven eight nine ten hundred thousand eleven twelve thirteen fourteen fifteen twenty thirty forty fifty sixty seventy eighty ninety um uh monday tuesday wednesday
  thursday friday saturday sunday january february march april june july august september october november december early late big small
  half long best better bad worse worst happen happens happened start started starts end ends able everybody's guys start left able idea
  morning afternoon evening tonight weekend month months number bit question questions side place ready fine happy actually basically everyone's
  word words agree agreed decided decide settled sounds start point close page`.split(/\s+/),
);

/**
 * Walks the text once and keeps the words that are neither short, nor stop words, nor plain
 * numbers or days. Must not be called while the module is still loading: `beforeThing` and
 * `amountOrDay` are constants further down.
 */
export function contentWords(text: string): Word[] {
  const words: Word[] = [];
  let end = -1;
  for (const match of text.matchAll(/[\p{L}\p{N}][\p{L}\p{N}'’.-]*(?<![.'’-])/gu)) {
    // "Anna's" counts as "Anna", and "it's" shrinks to "it", which the length test then drops.
    const shown = match[0].replace(/['’]s$/, '');
    const lowered = shown.toLowerCase().replace('’', "'");
    // Two capitals, as in "HR", are the only short words that get through.
    if (lowered.length < 3 && !/^[A-Z]{2}$/.test(shown)) continue;
    // The whole word has to be the amount or day: "3rd" goes, but "ten-page" stays, because only
    // its "ten" matches.
    if (stopWords.has(lowered) || /^[\d.]+$/.test(lowered) || amountsAndDaysIn(lowered)[0] === lowered)
      continue;
    // Twelve characters are enough: the longest words in `beforeThing` take seven with the space
    // after and one character before. So its `^` can match only at the true start of the text,
    // never at a cut.
    const isThing =
      /^\p{Lu}/u.test(shown) || beforeThing.test(text.slice(Math.max(0, match.index - 12), match.index));
    // `end` belongs to the last word that was kept, so a skipped word in between breaks the join:
    // in "car for Anna", "Anna" isn't joined. The test for a space also keeps the very first word
    // from counting as joined, when `end` is still -1.
    words.push({ key: stem(lowered), shown, isThing, joined: match.index === end + 1 && text[end] === ' ' });
    // Measured on the full match, not on `shown`: in "Anna's car" the "'s" mustn't separate the
    // two.
    end = match.index + match[0].length;
  }
  return words;
}

const beforeThing =
  /(?:^|[^\p{L}'’])(?:the|an?|our|my|your|their|his|her|its|this|that|these|those|no|new|of|for|with|on|about|some|any|every|each|more|which|two|three) $/iu;

/**
 * Makes a key for comparing, not for showing. "Companies" becomes "company", "chairs" becomes
 * "chair"; "glass", "status" and "basis" keep their s.
 */
function stem(word: string): string {
  if (word.length > 4 && word.endsWith('ies')) return `${word.slice(0, -3)}y`;
  return word.length > 3 && /[^su]s$/.test(word) && !word.endsWith('is') ? word.slice(0, -1) : word;
}

const amountOrDay =
  /\b(?:\d+(?:st|nd|rd|th)?|(?:one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|\w+teen|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety|hundred|thousand|first|second|third|(?:four|fif|six|seven|eigh|nin|ten|eleven|twelf|\w+teen|\w+tie)th|\w+(?:ty-\w+)|monday|tuesday|wednesday|thursday|friday|saturday|sunday|january|february|march|april|june|july|august|september|october|november|december|spring|summer|autumn|winter|monthly|yearly)\b)/g;

/** What can be chosen among. */
export function valuesIn(text: string): string[] {
  // `contentWords` drops plain numbers and days, so they are added here: "two blue chairs on
  // Friday" gives "blue", "chair", "two", "friday".
  return [...contentWords(text).map(({ key }) => key), ...amountsAndDaysIn(text)];
}

export function amountsAndDaysIn(text: string): string[] {
  // `match` starts from the beginning each time, so the shared global pattern carries nothing
  // over; `test` or `exec` would.
  return text.toLowerCase().match(amountOrDay) ?? [];
}

const weekday = '(?:mon|tues|wednes|thurs|fri|satur|sun)day';
/** "Open on the first" names a day; "the first snow" and "I'd ask first" don't. */
const firstDays = `(?<=\\bthe )(?:first|second|third)(?=[.,!?]|$| (?:of (?!the|our|my|all|these|those)|at|and|or|it|is|isn['’]t|works|suits|then|to|till|until|in|i|we|he|she|they|the|there)\\b)`;
const day = `${weekday}|\\d+(?:st|nd|rd|th)|${firstDays}|\\w+ty-(?:first|second|third)|(?:\\w+ty-)?(?:fourth|fifth|sixth|seventh|eighth|ninth)|tenth|eleventh|twelfth|\\w+teenth|\\w+tieth`;
/**
 * Without "one", which `hour` takes freely but `amount` only before a unit, as in "one euro".
 */
const smallNumber = 'two|three|four|five|six|seven|eight|nine|ten|eleven|twelve';
const hour = `(?:\\d\\d?|one|${smallNumber})`;
/**
 * A bare number is a time only after "at", "till" or "until", and only if nothing countable
 * follows: "at three" is one, "at three people" isn't.
 */
const time = `(?:half|quarter)(?: past| to)? ${hour}|${hour} (?:thirty|o['’]clock|[ap]\\.?m\\b)|\\d\\d?:\\d\\d|(?<=\\b(?:at|till|until) )${hour}(?=[.,!?]|$| (?:and|or|on|in|every|tomorrow|tonight)\\b)`;
const amount = `one(?= (?:year|month|week|day|hour|pound|euro)\\b)|\\d+|\\w+ty-\\w+|${smallNumber}|\\w+teen|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety|hundred|thousand`;
/**
 * The order decides where several fit: "twenty-first" is a day before `amount` can claim it, and
 * "5:30" is one time, not two amounts.
 */
const choice = new RegExp(`\\b(?:(?<day>${day})|(?<time>${time})|(?<amount>${amount}))\\b`, 'g');

/** Not "one": "the blue one" is no number. */
export function choicesIn(text: string): Map<string, Sort> {
  // Different ways to say an hour share a key: "three o'clock" and "at three" both give "three".
  // If a value comes twice, the later sort wins: "three people at three" leaves "three" as a time.
  return new Map(
    [...text.toLowerCase().matchAll(choice)].map(({ 0: value, groups }) => [
      value.replace(/ past| o['’]clock/, ''),
      groups?.day ? 'day' : groups?.time ? 'time' : 'amount',
    ]),
  );
}
