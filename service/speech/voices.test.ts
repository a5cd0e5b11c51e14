import { expect, test } from 'vitest';
import { sampleRate } from './recogniser';
import { tellApart } from './voices';
import { sumOf, voicesOf } from './voiceTraits';

/** The resonances of some vowels, in Hz. */
const vowels = [
  [730, 1090, 2440],
  [270, 2290, 3010],
  [300, 870, 2240],
  [530, 1840, 2480],
  [570, 840, 2410],
] as const;

/** Says vowels in an order of its own. A longer throat has lower resonances. */
function speak(line: number, speaker: { pitch: number; throat: number }): Int16Array {
  const pcm = new Int16Array(3 * sampleRate);
  let seed = line + 1;
  const random = () => (seed = (seed * 16_807) % 2_147_483_647) / 2_147_483_647;
  const echoes = [0, 0, 0].map(() => [0, 0] as [number, number]);
  let vowel: readonly number[] = vowels[0];
  let untilPulse = 0;
  for (let at = 0; at < pcm.length; at++) {
    if (at % 1200 === 0)
      vowel = vowels[Math.floor(random() * vowels.length)]!.map((tone) => tone * (0.85 + random() * 0.3));
    let sound = (random() - 0.5) / 4;
    if (untilPulse-- <= 0) {
      sound += 1;
      untilPulse = (sampleRate / speaker.pitch) * (0.9 + random() / 5);
    }
    echoes.forEach((echo, index) => {
      const turn = (2 * Math.PI * vowel[index]!) / speaker.throat / sampleRate;
      sound += 2 * 0.97 * Math.cos(turn) * echo[0] - 0.97 ** 2 * echo[1];
      echo.unshift(sound);
      echo.length = 2;
    });
    pcm[at] = Math.max(-32_768, Math.min(32_767, sound * 100));
  }
  return pcm;
}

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
