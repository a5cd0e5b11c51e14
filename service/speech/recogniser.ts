// Writes down what is said in a piece of sound, with a small model for each language.
import sherpa, { type OfflineRecognizer } from 'sherpa-onnx-node';
import { createTurns } from '../core/turns';
import { installedLanguages, modelOf } from './models';
import { sampleRate } from './pcm';

export interface Understood {
  text: string;
  language: string;
  /** From 0 to 1: how much of it was surely said. */
  confidence: number;
}

export interface Recogniser {
  /** Empty while no model is on this machine. */
  languages(): string[];
  /** Gets ready, so that the first words needn't wait. */
  prepare(): void;
  /** What may have been said, quickly. */
  write(sound: Float32Array, language: string, signal: AbortSignal): Promise<string>;
  /** What was said and how sure that is. Most people go on in the language that they spoke before. */
  understand(sound: Float32Array, lastLanguage: string, signal: AbortSignal): Promise<Understood>;
}

/** What is this sure in one language isn't looked for in the others. */
const sure = 0.6;

/** Node has four threads for this and for reading files, and one must be left for these. */
const liveAtOnce = 3;

export function createRecogniser(atOnce = liveAtOnce): Recogniser {
  const turns = createTurns(atOnce);
  const models = new Map<string, Promise<OfflineRecognizer>>();

  function modelFor(language: string): Promise<OfflineRecognizer> {
    const model = models.get(language) ?? loadModel(language);
    models.set(language, model);
    // The next piece tries again.
    model.catch(() => models.delete(language));
    return model;
  }

  async function write(sound: Float32Array, language: string, signal: AbortSignal): Promise<string> {
    const model = await modelFor(language);
    const endTurn = await turns.take('live', signal);
    try {
      const stream = model.createStream();
      stream.acceptWaveform({ samples: sound, sampleRate });
      return (await model.decodeAsync(stream)).text.trim();
    } finally {
      endTurn();
    }
  }

  async function understandIn(
    language: string,
    sound: Float32Array,
    signal: AbortSignal,
  ): Promise<Understood> {
    const [text, hurried] = await Promise.all([
      write(sound, language, signal),
      write(atSpeed(sound, 1.06), language, signal),
    ]);
    const share = shareInCommon(wordsOf(text), wordsOf(hurried));
    if (share === 1) return { text, language, confidence: share };
    const drawled = await write(atSpeed(sound, 0.94), language, signal);
    return { text, language, confidence: (share + shareInCommon(wordsOf(text), wordsOf(drawled))) / 2 };
  }

  return {
    languages: installedLanguages,
    prepare: () => installedLanguages().forEach((language) => void modelFor(language).catch(() => {})),
    write,
    async understand(sound, lastLanguage, signal) {
      const likely = await understandIn(lastLanguage, sound, signal);
      if (likely.confidence >= sure) return likely;
      const others = installedLanguages().filter((language) => language !== lastLanguage);
      const all = await Promise.all(others.map((language) => understandIn(language, sound, signal)));
      return all.reduce((best, one) => (one.confidence > best.confidence ? one : best), likely);
    },
  };
}

function loadModel(language: string): Promise<OfflineRecognizer> {
  const model = modelOf(language);
  if (!model) throw new Error(`There is no speech model for “${language}”.`);
  return sherpa.OfflineRecognizer.createAsync({
    featConfig: { sampleRate, featureDim: 80 },
    modelConfig: {
      moonshine: { encoder: model.encoder, mergedDecoder: model.decoder },
      tokens: model.tokens,
      numThreads: 1,
    },
  });
}

/** A model invents fluent sentences for whatever it doesn't understand, but other ones when it hears the same a little faster. */
function atSpeed(sound: Float32Array, speed: number): Float32Array {
  return new Float32Array(Math.floor((sound.length - 1) / speed)).map((_, index) => {
    const at = Math.floor(index * speed);
    const between = index * speed - at;
    return sound[at]! * (1 - between) + sound[at + 1]! * between;
  });
}

/** How much of what was said remains the same now that more has been said. */
export function steadiness(before: string, now: string): number {
  const words = wordsOf(before);
  return shareInCommon(words, wordsOf(now).slice(0, words.length));
}

/** The share of words that stand in the others, too, in the same order. */
function shareInCommon(words: readonly string[], otherWords: readonly string[]): number {
  if (words.length === 0) return 0;
  // The fewest words to be changed, added or left out, for each beginning of the other text.
  let changes = Array.from({ length: otherWords.length + 1 }, (_, count) => count);
  for (const [index, word] of words.entries()) {
    const next = [index + 1];
    for (const [at, otherWord] of otherWords.entries())
      next.push(Math.min(changes[at + 1]! + 1, next[at]! + 1, changes[at]! + (word === otherWord ? 0 : 1)));
    changes = next;
  }
  return Math.max(0, 1 - changes.at(-1)! / words.length);
}

/** Chinese, Japanese and Korean are compared letter by letter. */
const wordsOf = (text: string) =>
  text.toLowerCase().match(/[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Hangul}]|[\p{L}\p{N}']+/gu) ?? [];
