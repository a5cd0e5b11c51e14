// Sections that go through all that was said: in full, or what carries it, and by the subjects that were announced.
import type { SummarizeTemplate } from '../../../src/schema/gen/summary/v1/document_pb';
import { ContentItemType } from '../../../src/schema/gen/summary/v1/sections_pb';
import type { Chapter } from '../chapters';
import { isMemo, referencesTo, type Sentence } from '../material';
import { mostTelling } from '../vocabulary';
import { capitalised } from '../wording';
import { isClear, section, type Source } from './section';

/**
 * Builds the section that retells a conversation chapter by chapter. Each chapter goes down one of
 * two paths: a memo keeps its sentences, joined into paragraphs, while anything longer is reduced
 * to its findings and a few telling sentences. Both paths return items that still carry their
 * sentences, which contentSection then swaps for references.
 */
const paragraphLength = 400;

/** A short monologue in full, as paragraphs; of a long talk, or a meeting with an agenda, what carries it. */
export function contentSection(source: Source): SummarizeTemplate | undefined {
  const { material, chapters } = source;
  if (source.isFreeTalk) return undefined;
  const isShort = isMemo(material);
  const groups = chapters
    .map((chapter) => ({
      title: capitalised(chapter.subject),
      items: isShort ? paragraphs(source, chapter) : outline(source, chapter),
    }))
    .filter(({ items }) => items.length > 0);
  // Chapters without items are gone by now, so no title stands over an empty list.
  if (groups.length === 0) return undefined;
  const sections = groups.map(({ title, items }) => ({
    title,
    items: items.map(({ sentences, ...item }) => ({ ...item, sources: referencesTo(sentences) })),
  }));
  return section(
    'content',
    { case: 'fullContentTemplate', value: { sections } },
    groups.flatMap(({ items }) => items.flatMap(({ sentences }) => sentences)),
  );
}

interface Item {
  text: string;
  type?: ContentItemType;
  assigneeHint?: string;
  sentences: Sentence[];
}

function paragraphs({ material }: Source, { sentences }: Chapter): Item[] {
  const items: Item[] = [];
  for (const sentence of sentences) {
    if (sentence.line.mark === 'heading') continue;
    const { text, line } = sentence;
    const last = items.at(-1);
    // Lines are compared as objects, so two lines with the same words still count as two.
    const isNewLine = last?.sentences.at(-1)?.line !== line;
    const isWritten = line.place.in === 'text';
    // Written lines each start a paragraph. Spoken ones join until the limit: 390 characters plus
    // a new line's first sentence of 20 makes 410, so a new paragraph begins. Within a line
    // nothing is split, so a paragraph can run past 400.
    if (!last || (isNewLine && (isWritten || last.text.length + text.length > paragraphLength))) {
      items.push({ text, sentences: [sentence] });
      continue;
    }
    // Speech without full stops keeps its lines: nobody said where the sentences end.
    const ends = /[.!?。！？…:：]["'”’」』)]*$/.test(last.text);
    last.text += (ends ? material.language.wordSpace : '\n') + text;
    last.sentences.push(sentence);
  }
  return items;
}

const outlineShare = 0.1;
const mostOutlinePoints = 12;

function outline(source: Source, { sentences }: Chapter): Item[] {
  const { material, findings, vocabulary } = source;
  // Keyed by the sentence object, so findings and chapters must share the same ones. A later set
  // replaces the whole entry: a task that is also a warning becomes a risk and loses its assignee
  // hint.
  const kinds = new Map<Sentence, { type: ContentItemType; assigneeHint?: string }>();
  for (const { sentence } of findings.decisions) kinds.set(sentence, { type: ContentItemType.DECISION });
  for (const { sentence, owner } of findings.tasks)
    kinds.set(sentence, { type: ContentItemType.ACTION, assigneeHint: owner });
  for (const { sentence } of findings.warnings) kinds.set(sentence, { type: ContentItemType.RISK });

  // A chapter of 10 sentences gets 2 points, one of 50 gets 5, and one of 200 stops at 12.
  // Findings come on top of that number.
  const wanted = Math.min(mostOutlinePoints, Math.max(2, Math.round(sentences.length * outlineShare)));
  const others = sentences.filter((sentence) => !kinds.has(sentence) && isClear(source, sentence));
  return [
    ...sentences.filter((sentence) => kinds.has(sentence)),
    ...mostTelling(material, vocabulary, others, wanted),
  ]
    .sort((one, other) => one.index - other.index)
    .map((sentence) => ({
      text: material.language.withoutLeadIn(sentence.text),
      type: ContentItemType.NORMAL,
      ...kinds.get(sentence),
      sentences: [sentence],
    }));
}
