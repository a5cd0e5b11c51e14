// Where somebody says that the conversation turns to something else, or a text has a heading.
import type { Material, Sentence } from './material';

export interface Chapter {
  /** As it was announced, to stand inside a sentence; empty for what was said before. */
  subject: string;
  sentences: Sentence[];
}

/** "Next point, pricing. – Can we do pricing later?" opens no chapter. */
const leastOfChapter = 4;

export function chaptersOf({ sentences }: Material): Chapter[] {
  const chapters: Chapter[] = [{ subject: '', sentences: [] }];
  for (const sentence of sentences) {
    const { reading, line } = sentence;
    const last = chapters.at(-1)!;
    if (reading.does === 'open subject' && reading.subject) {
      const isOver =
        line.mark === 'heading' || last.subject === '' || last.sentences.length >= leastOfChapter;
      if (isOver) chapters.push({ subject: reading.subject, sentences: [] });
    }
    chapters.at(-1)!.sentences.push(sentence);
  }
  return chapters.filter((chapter) => chapter.sentences.length > 0);
}
