// A talk as a model reads it, in numbered lines, and the way back from its answers to words, people and days.
import { endOfWork, instantOf, knownTimeZone, localDay } from '../dates';
import { detectLanguage } from '../language/detect';
import type { SpokenLanguage } from '../language/language';
import { linesOf, nameOfSpeaker, splitSentences, type Passage } from '../material';
import type { AboutMaterial } from '../minutes';
import { knownPeople } from '../people';
import type { Line, MomentWords } from '../words';

/** What a model may be asked to read at once; with the instructions and its answer these are less than 8,000 tokens. */
const mostTokens = 4500;
/** Some sentences of one line. */
const passageLength = 160;
/** So far from the right line a model may count. */
const aside = 2;

export type Talk = ReturnType<typeof readTalk>;

export interface TalkPassage extends Passage {
  /** Without "um" and stutters. */
  text: string;
}

export function readTalk(words: MomentWords, { startedAt, timeZone: zone, userName }: AboutMaterial) {
  const lines = linesOf(words, userName);
  const text = lines.map((line) => line.text).join('\n');
  const tagged =
    words.in === 'text' ? '' : words.segments.find((one) => one.detectedLanguage)?.detectedLanguage;
  const language = detectLanguage(text, tagged);
  const nameOf = knownPeople(lines, language);
  const speakers = new Set(lines.map(nameOfSpeaker).filter(Boolean));
  const timeZone = knownTimeZone(zone);
  const spokenOn = localDay(startedAt, timeZone);
  const passages = passagesOf(lines, language);

  const spoken = new Set(text.match(/\p{L}+/gu));
  /** Somebody who isn't there: "ask Marta". What is also said without a capital is no name. */
  const isNamed = (name: string) => {
    const last = name.split(' ').at(-1)!;
    const isWord = last !== last.toLowerCase() && spoken.has(last.toLowerCase());
    return /^(?:\p{Lu}\p{L}|\p{Script=Han}{2})/u.test(last) && text.includes(name) && !isWord;
  };

  return {
    isSaid: words.in === 'transcript',
    lines,
    passages,
    language: nameOfLanguage(language.tag),

    saying: (numbers: readonly number[], text: string) => passagesSaying(passages, language, numbers, text),

    /** Whether the first says little that the second doesn't. */
    repeats(one: string, other: string): boolean {
      const mostOfIt = 0.7;
      const keys = keysIn(one, language);
      return keys.size > 0 && shared(keys, keysIn(other, language)) >= keys.size * mostOfIt;
    },

    /** Who is meant; empty for "we", and for somebody of whom nobody spoke. */
    person(name: string): string {
      const people = name
        .split(/\s*(?:,|&|、|和|\b(?:and|und|et|y)\b)\s*/i)
        .flatMap((one) => (speakers.has(one) ? one : (nameOf(one) ?? (isNamed(one) ? one : []))));
      return [...new Set(people)].join(', ');
    },

    /** "By Friday", as somebody said it. */
    dueAt(when: string): Date | undefined {
      const dates = language.findDates(when, spokenOn).filter(({ precision }) => precision !== 'year');
      const date = dates.find(({ deadline }) => deadline) ?? dates[0];
      return date && instantOf(date.day, date.minutes ?? endOfWork, timeZone);
    },
  };
}

/** The number of each, which a model reads and names, is its index + 1. */
export function passagesOf(lines: readonly Line[], language: SpokenLanguage): TalkPassage[] {
  const passages: Omit<TalkPassage, 'index' | 'text'>[] = [];
  for (const line of lines)
    for (const { spoken, offset } of splitSentences(line.text)) {
      const last = passages.at(-1);
      if (last?.line === line && last.spoken.length + spoken.length < passageLength)
        last.spoken = line.text.slice(last.offset, offset + spoken.length);
      else passages.push({ line, offset, spoken });
    }
  return passages
    .map((passage) => ({ ...passage, text: language.tidy(passage.spoken) }))
    .filter(({ text }) => /[\p{L}\p{N}]/u.test(text))
    .map((passage, index) => ({ ...passage, index }));
}

/**
 * The passages with these numbers, which say the text. Models miscount: where a named one has no word of it, the best one beside it
 * is added. It may also be right: "I'll ask her" has none either, and then the line before tells whom.
 */
export function passagesSaying(
  passages: readonly TalkPassage[],
  language: SpokenLanguage,
  numbers: readonly number[],
  text: string,
): TalkPassage[] {
  const keys = keysIn(text, language);
  const wordsIn = (passage: TalkPassage) => shared(keys, keysIn(passage.text, language));
  const found = numbers.flatMap((number) => {
    const named = passages[number - 1];
    if (!named || wordsIn(named) > 0) return named ?? [];
    const [best] = passages
      .slice(Math.max(0, named.index - aside), named.index + aside + 1)
      .map((passage) => ({ passage, words: wordsIn(passage) }))
      .sort((one, other) => other.words - one.words);
    return best && best.words > 0 ? [best.passage, named] : named;
  });
  return [...new Set(found)].sort((one, other) => one.index - other.index);
}

function keysIn(text: string, language: SpokenLanguage): Set<string> {
  return new Set(language.contentWords(text).map(({ key }) => key));
}

function shared(one: ReadonlySet<string>, other: ReadonlySet<string>): number {
  return [...one].filter((key) => other.has(key)).length;
}

/** In English, like the instructions. */
export function nameOfLanguage(tag: string): string {
  return tag ? new Intl.DisplayNames('en', { type: 'language' }).of(tag)! : 'the language of the transcript';
}

/** "12 Helen: Good morning"; what the same speaker goes on to say has a number only. */
export function numbered(passages: readonly TalkPassage[]): string {
  return passages
    .map(({ index, line, text }, at) => {
      const before = passages[at - 1]?.line;
      const name = nameOfSpeaker(line);
      const goesOn = before === line || (before && name && nameOfSpeaker(before) === name);
      const unknown = line.place.in === 'transcript' ? '?' : '';
      return `${index + 1} ${goesOn || !(name || unknown) ? '' : `${name || unknown}: `}${text}`;
    })
    .map((line) => line.replace(/\s+/g, ' '))
    .join('\n');
}

/** A guess on the safe side: a Chinese character is a token, of other letters three and a half are one. */
export function tokensIn(text: string): number {
  const dense =
    text.match(/[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/gu)?.length ?? 0;
  return dense + (text.length - dense) / 3.5;
}

/** As few as possible, all of about the same length. */
export function portionsOf(passages: readonly TalkPassage[]): TalkPassage[][] {
  const sizes = passages.map((passage) => tokensIn(numbered([passage])) + 1);
  const total = sizes.reduce((sum, size) => sum + size, 0);
  const room = total / Math.ceil(total / mostTokens);
  const portions: TalkPassage[][] = [];
  let before = 0;
  for (const [at, passage] of passages.entries()) {
    (portions[Math.floor(before / room)] ??= []).push(passage);
    before += sizes[at]!;
  }
  return portions.filter(Boolean);
}
