import { expect, test } from 'vitest';
import { speak } from './testing';
import { tellApart } from './tellApart';
import { sumOf, voicesOf } from './voiceTraits';

test('two voices are told apart, and one is not taken for two', async () => {
  const [deep, high] = [
    { pitch: 110, throat: 1.1 },
    { pitch: 200, throat: 0.92 },
  ];
  const turns = Array.from({ length: 40 }, (_, line) => (line % 5 < 2 ? 0 : 1));
  const talk = turns.map((turn, line) => voicesOf(speak(line, turn === 0 ? deep : high)));
  const { ofLines: found } = await tellApart(talk);
  expect(found.filter((speaker) => speaker !== undefined).length).toBeGreaterThan(30);
  expect(found.filter((speaker, line) => speaker !== undefined && speaker !== turns[line])).toEqual([]);

  // Samples that are no part of the talk: the second known voice is the deep one's, the first nobody's.
  const sampleOf = (speaker: typeof deep) =>
    sumOf([100, 101, 102, 103, 104].flatMap((line) => voicesOf(speak(line, speaker))));
  const known = [[sampleOf({ pitch: 150, throat: 0.75 })], [sampleOf(deep)]];
  const { speakers } = await tellApart(talk, known);
  expect(speakers.map((speaker) => speaker.known?.index)).toEqual([1, undefined]);

  const monologue = turns.map((_, line) => voicesOf(speak(line, deep)));
  expect(new Set((await tellApart(monologue)).ofLines)).toEqual(new Set([undefined]));
});
