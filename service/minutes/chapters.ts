// Where the conversation turns to something else: somebody says so, the words change, or there is a long silence.
import type { Material, Sentence } from './material';
import { distinctPhrases, vocabularyOf, type Vocabulary } from './vocabulary';
import { capitalised } from './wording';

export interface Chapter {
  title: string;
  /** As they were spoken, to stand inside a sentence: what somebody announced, or what was mostly spoken about. */
  subjects: string[];
  sentences: Sentence[];
  vocabulary: Vocabulary;
}

/** So many words on each side are compared; fewer jump about, more see no turn. */
const windowWords = 50;
/** Where lines say nothing, the look to each side ends all the same. */
const windowSentences = 30;
const leastOfChapter = 6;
const mostChapters = 12;
/** Without a hint by a speaker, so many sentences make a chapter at least. */
const sentencesWithoutHint = 25;
const longPauseMs = 3000;

export function chaptersOf(material: Material): Chapter[] {
  const { sentences } = material;
  const between = (starts: readonly number[]) =>
    starts.map((start, index) => chapterOf(material, sentences.slice(start, starts[index + 1])));
  const starts = turns(material);
  const chapters = between(starts);
  // Where nobody can say what the next chapter is about, the last one goes on.
  const named = starts.filter((_, index) => index === 0 || chapters[index]?.title);
  return named.length < starts.length ? between(named) : chapters;
}

function chapterOf(material: Material, sentences: Sentence[]): Chapter {
  const vocabulary = vocabularyOf(material, sentences);
  const subjects = subjectsOf(sentences, vocabulary);
  return { title: capitalised(material.language.list(subjects)), subjects, sentences, vocabulary };
}

/** Indexes of the sentences with which chapters begin. */
function turns({ sentences }: Material): number[] {
  const lineStarts = sentences.filter(
    ({ lineIndex, index }) => sentences[index - 1]?.lineIndex !== lineIndex,
  );
  const candidates = lineStarts.slice(1).map((sentence) => {
    const before = sentences[sentence.index - 1];
    const pause = before ? sentence.line.startMs - before.line.startMs - before.line.durationMs : 0;
    const announced = sentences
      .slice(sentence.index, sentence.index + 2)
      .some(({ reading, line }) => reading.does === 'open subject' && line === sentence.line);
    return {
      start: sentence.index,
      announced,
      least: leastSentences(sentence, announced),
      pause,
      likeness: likenessAround(sentences, sentence.index),
    };
  });

  const rated = candidates.map((candidate, index) => {
    const depth = rise(candidates, index, -1) + rise(candidates, index, 1) - 2 * candidate.likeness;
    const score = depth + (candidate.pause >= longPauseMs ? 0.3 : 0) + (candidate.announced ? 2 : 0);
    return { ...candidate, score };
  });
  const depths = rated.filter(({ announced }) => !announced).map(({ score }) => score);
  const mean = depths.reduce((sum, depth) => sum + depth, 0) / Math.max(1, depths.length);
  const spread = Math.sqrt(
    depths.reduce((sum, depth) => sum + (depth - mean) ** 2, 0) / Math.max(1, depths.length),
  );

  const starts = [0];
  for (const { start, announced, least, score } of rated.sort((one, other) => other.score - one.score)) {
    if (starts.length >= mostChapters) break;
    if (!announced && score < mean + spread) break;
    const hasRoom = [...starts, sentences.length].every((other) => Math.abs(other - start) >= least);
    if (hasRoom) starts.push(start);
  }
  if (sentences.length === 0) return [];
  starts.sort((one, other) => one - other);
  // Greetings are no chapter of their own.
  if (sentences[starts[1] ?? 0]?.line.mark === 'heading') return starts;
  const said = sentences.slice(0, starts[1]).filter(({ reading }) => reading.does === 'tell').length;
  if (starts.length > 1 && said < leastOfChapter) starts.splice(1, 1);
  return starts;
}

function leastSentences({ line }: Sentence, announced: boolean): number {
  if (line.mark === 'heading') return 2;
  return announced ? leastOfChapter : sentencesWithoutHint;
}

/** How alike the words before and after a place are, from 0 to 1. */
function likenessAround(sentences: readonly Sentence[], index: number): number {
  const before = wordsFrom(sentences, index - 1, -1);
  const after = wordsFrom(sentences, index, 1);
  let shared = 0;
  for (const [key, count] of before) shared += count * (after.get(key) ?? 0);
  return shared === 0 ? 0 : shared / Math.sqrt(squares(before) * squares(after));
}

function wordsFrom(sentences: readonly Sentence[], start: number, step: 1 | -1): Map<string, number> {
  const counts = new Map<string, number>();
  let taken = 0;
  const end = start + step * windowSentences;
  for (let index = start; index !== end && taken < windowWords && sentences[index]; index += step) {
    for (const { key } of sentences[index]?.words ?? []) counts.set(key, (counts.get(key) ?? 0) + 1);
    taken += sentences[index]?.words.length ?? 0;
  }
  return counts;
}

function squares(counts: ReadonlyMap<string, number>): number {
  let sum = 0;
  for (const count of counts.values()) sum += count * count;
  return sum;
}

/** The height of the hill next to a place, to see how deep the valley is. */
function rise(candidates: readonly { likeness: number }[], index: number, step: 1 | -1): number {
  let height = candidates[index]?.likeness ?? 0;
  for (let away = 1; away <= windowSentences; away += 1) {
    const next = candidates[index + step * away]?.likeness ?? -1;
    if (next < height) break;
    height = next;
  }
  return height;
}

const mostTitlePhrases = 2;

function subjectsOf(sentences: readonly Sentence[], { phrases }: Vocabulary): string[] {
  const beginning = sentences.slice(0, Math.max(leastOfChapter + 2, sentences.length / 4));
  for (const { reading } of beginning)
    if (reading.does === 'open subject' && reading.subject) return [reading.subject];
  const often = phrases.filter(({ count }) => count > 1);
  return distinctPhrases(often, mostTitlePhrases).map(({ shown }) => shown);
}
