// What tells a turn that settles something, or hands out an errand, from all the others: its words, and what is said around it.
import { leaderOf } from '../exchange';
import type { Reading } from '../language/language';
import type { Material, Sentence } from '../material';

/** What somebody says without a break, or a part of it where he speaks for long. */
export interface Turn {
  sentences: Sentence[];
  /** In lower case, with names and numbers all alike. */
  words: string[];
}

/** Of words. Whoever says more has come to something else. */
const longestTurn = 80;
/** Runs of so many words are signs; a Chinese word has one or two letters. */
const longestRun = { spaced: 3, dense: 4 };
const wordsBefore = 15;
const wordsAfter = 12;
/** Of the next to speak after that: "yeah", "fine with me". */
const wordsLater = 5;
const beginning = 0.1;
/** In turns. */
const [lookingBack, lookingAhead] = [10, 5];

export function turnsOf(material: Material): Turn[] {
  const names = namesIn(material);
  const turns: Turn[] = [];
  for (const sentence of material.sentences) {
    const words = wordsOf(material, sentence.text, names);
    const last = turns.at(-1);
    const goesOn =
      last?.sentences[0]?.turn === sentence.turn && last.words.length + words.length <= longestTurn;
    if (goesOn) {
      last.sentences.push(sentence);
      last.words.push(...words);
    } else turns.push({ sentences: [sentence], words });
  }
  return turns;
}

export function namesIn({ lines }: Material): ReadonlySet<string> {
  const names = lines.flatMap(({ speaker }) => (speaker?.displayName ?? '').toLowerCase().split(/\s+/));
  // "陈丽华" is called "丽华", too.
  const short = names.flatMap((name) => (/^\p{Script=Han}{3}$/u.test(name) ? name.slice(1) : []));
  return new Set([...names, ...short].filter(Boolean));
}

export function wordsOf({ language }: Material, text: string, names: ReadonlySet<string>): string[] {
  const plain = text.toLowerCase().replaceAll('’', "'");
  if (language.wordSpace) {
    const words = plain.match(/[\p{L}\p{M}]+(?:'\p{L}+)?|\d+|[?.!,]/gu) ?? [];
    return words.map((word) => (/^\d/.test(word) ? '#' : names.has(word) ? '@' : word));
  }
  const counted = plain.replace(/[一二三四五六七八九十百千万两]+(?=[块元点号月个张份天周%])|\d+/g, '#');
  return [...[...names].reduce((rest, name) => rest.replaceAll(name, '@'), counted).replace(/\s/g, '')];
}

export function signsOf(material: Material, turns: readonly Turn[]): string[][] {
  const leader = leaderOf(material);
  const voiceOf = (at: number) => turns[at]?.sentences[0]?.line.voice;
  const wordsAt = (at: number) => turns[at]?.words ?? [];
  const values = turns.map(({ sentences }) => new Set(sentences.flatMap((one) => [...one.values])));
  const takenUp = (at: number, from: number, to: number) =>
    values
      .slice(Math.max(0, from), to)
      .filter((others) => [...values[at]!].some((value) => others.has(value))).length;
  return turns.map(({ words, sentences }, at) => {
    const circumstances = {
      leads: voiceOf(at) === leader,
      early: at < turns.length * beginning,
      late: at > turns.length * (1 - beginning),
      isQuestion: /[?？]/.test(words.at(-1) ?? ''),
      afterQuestion: turns.slice(Math.max(0, at - 3), at).some((one) => /[?？]/.test(one.words.join(''))),
      spokeBefore: voiceOf(at - 2) === voiceOf(at),
      speaksAgain: voiceOf(at + 2) === voiceOf(at),
    };
    return [
      ...runsOf(['^', ...words, '$'], longestRun[material.language.wordSpace ? 'spaced' : 'dense']),
      ...runsOf([...wordsAt(at - 1), '$'].slice(-wordsBefore)).map((run) => `< ${run}`),
      ...runsOf(['^', ...wordsAt(at + 1)].slice(0, wordsAfter)).map((run) => `> ${run}`),
      ...[2, 3].flatMap((step) =>
        runsOf(['^', ...wordsAt(at + step)].slice(0, wordsLater)).map((run) => `>> ${run}`),
      ),
      ...Object.entries(circumstances).flatMap(([name, holds]) => (holds ? `: ${name}` : [])),
      ...new Set(sentences.map(({ reading }) => `: ${readingIn(reading)}`)),
      `: length ${Math.min(6, Math.floor(Math.log2(words.length + 1)))}`,
      `: takes up ${Math.min(5, takenUp(at, at - lookingBack, at))}`,
      `: is taken up ${Math.min(5, takenUp(at, at + 1, at + 1 + lookingAhead))}`,
    ];
  });
}

/** What the sentence does, as far as its words alone tell. */
function readingIn(reading: Reading): string {
  return reading.does === 'task' && reading.settled ? 'promise' : reading.does;
}

/** All words, and all that stand beside each other. */
export function runsOf(words: readonly string[], longest = 2): string[] {
  const runs = new Set<string>();
  for (let length = 1; length <= longest; length += 1)
    for (let start = 0; start + length <= words.length; start += 1)
      runs.add(words.slice(start, start + length).join(' '));
  return [...runs];
}
