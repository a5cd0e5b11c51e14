// For tests: made-up voices, which say nothing but vowels.
import { sampleRate } from './pcm';

/** The resonances of some vowels, in Hz. */
const vowels = [
  [730, 1090, 2440],
  [270, 2290, 3010],
  [300, 870, 2240],
  [530, 1840, 2480],
  [570, 840, 2410],
] as const;

/** A longer throat has lower resonances. */
export interface MadeUpVoice {
  pitch: number;
  throat: number;
}

/** Three seconds; each line says its vowels in an order of its own. */
export function speak(line: number, speaker: MadeUpVoice): Int16Array {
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
