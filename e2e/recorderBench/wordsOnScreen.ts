// How soon what somebody says stands on the screen, and how much of it is right.
import { median, percentile, seconds, type Figure } from '../support/figures';
import type { SpokenWord } from './realSpeech';
import type { Screen } from './watcher';
import { compareWords, wordsOf } from './words';

/** @param beganAt when the first of the words' milliseconds was, by the clock of the page */
export function wordsOnScreen(
  said: readonly SpokenWord[],
  beganAt: number,
  screens: readonly Screen[],
): Figure[] {
  if (said.length === 0) return [];
  // Has the same indexes as screens. The open line comes after the finished ones, so a word keeps
  // its place when its line is finished.
  const wordsAt = screens.map(({ lines, open }) => [...lines, open].flatMap(wordsOf));
  const shown = wordsAt.at(-1) ?? [];
  const { wrong, places } = compareWords(
    said.map(({ text }) => text),
    shown,
  );
  // With beganAt 2000 and endMs 1500, a screen at 4100 gives 600 ms. The search finds something
  // because the last screen passes both tests used below.
  const delayOf = ({ endMs }: SpokenWord, isThere: (screen: Screen, index: number) => boolean) =>
    screens.find(isThere)!.at - beganAt - endMs;

  // Counts until the first screen with the final word at its final place. Words that were not
  // understood add no delay.
  const wordDelays = said.flatMap((word, index) => {
    const place = places[index];
    return place === undefined ? [] : [delayOf(word, (_, at) => wordsAt[at]![place] === shown[place])];
  });
  // Words up to the end of the current line: lines of 4 and 3 words end at places 3 and 6.
  let length = 0;
  const lineDelays = (screens.at(-1)?.lines ?? []).flatMap((text, line) => {
    length += wordsOf(text).length;
    const lastWord = said.find(({ isBeforePause }, index) => isBeforePause && places[index] === length - 1);
    return lastWord ? [delayOf(lastWord, ({ lines }) => lines.length > line)] : [];
  });
  return [
    {
      name: 'From a word to its place on the screen',
      measured: `p95 ${seconds(percentile(wordDelays, 95))}, median ${seconds(median(wordDelays))} (${wordDelays.length})`,
      aim: 'median under 1 s',
      isMet: median(wordDelays) < 1000,
    },
    {
      name: 'From the last word of a line until the line stands',
      measured: `p95 ${seconds(percentile(lineDelays, 95))}, median ${seconds(median(lineDelays))} (${lineDelays.length})`,
      aim: 'median 0.5 s',
      isMet: median(lineDelays) < 550,
    },
    wordsWrong('Words wrong on the screen', wrong, said.length),
  ];
}

/**
 * Needs at least one word said. Of 500 words, 25 wrong ones are 5.0 % and meet the aim.
 */
export function wordsWrong(name: string, wrong: number, said: number): Figure {
  return {
    name,
    measured: `${((100 * wrong) / said).toFixed(1)} % of ${said}`,
    aim: 'at most 6 %',
    isMet: wrong <= 0.06 * said,
  };
}
