// All that the service makes of the words of a moment: minutes, notes, and what the memory keeps.
import { learnFrom, type Learnt } from '../memory/learn';
import { voiceSuggestionsFrom } from '../memory/voiceSuggestions';
import { startLiveSummary, type LiveSummaryUpdate } from '../minutes/liveSummary';
import { minutesOf, type AboutMaterial, type Minutes } from '../minutes/minutes';
import type { MomentWords } from '../minutes/words';

export type Notes = Pick<LiveSummaryUpdate, 'blocks' | 'final'>;

export interface Reading {
  minutes: Minutes;
  /** Of what was said: the notes as they stand at the end. */
  notes?: Notes;
  learnt: Learnt;
  /** What was read: of files, their text. */
  words: MomentWords;
}

export function read(words: MomentWords, about: AboutMaterial): Reading {
  const minutes = minutesOf(words, about);
  const learnt = learnFrom(words, about.startedAt);
  if (words.in === 'text') return { minutes, learnt, words };
  const notes = startLiveSummary(about);
  notes.hear(words.segments);
  const suggestions = [...minutes.suggestions, ...voiceSuggestionsFrom(words.segments, about)];
  return { minutes: { ...minutes, suggestions }, notes: notes.finish(), learnt, words };
}
