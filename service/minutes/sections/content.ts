// Sections that go through all that was said: in full or chapter by chapter, by topics, as a mind map.
import type { SummarizeTemplate } from '../../../src/schema/gen/summary/v1/document_pb';
import { ContentItemType } from '../../../src/schema/gen/summary/v1/sections_pb';
import type { Chapter } from '../chapters';
import { referencesTo, type Material, type Sentence } from '../material';
import { distinctPhrases, mostTelling } from '../vocabulary';
import { capitalised } from '../wording';
import { gistOf, section, type Source } from './section';

const longestFullText = 40;
const paragraphLength = 400;

/** A short monologue in full, as paragraphs; of a conversation or a long talk what carries it, chapter by chapter. */
export function contentSection(source: Source): SummarizeTemplate | undefined {
  const { material, chapters } = source;
  const isShort = isShownInFull(material);
  const groups = chapters
    .map((chapter) => ({
      title: chapters.length > 1 ? chapter.title : '',
      items: isShort ? paragraphs(source, chapter) : outline(source, chapter),
    }))
    .filter(({ items }) => items.length > 0);
  if (groups.length === 0) return undefined;
  return section('content', { case: 'fullContentTemplate', value: { sections: groups } });
}

function isShownInFull({ lines, sentences }: Material): boolean {
  return sentences.length <= longestFullText && new Set(lines.map(({ voice }) => voice)).size < 2;
}

function paragraphs({ material }: Source, { sentences }: Chapter) {
  const items: { text: string; sentences: Sentence[] }[] = [];
  for (const sentence of sentences) {
    if (sentence.line.mark === 'heading') continue;
    const { text, line } = sentence;
    const last = items.at(-1);
    const isNewLine = last?.sentences.at(-1)?.line !== line;
    const isWritten = line.place.in === 'text';
    if (!last || (isNewLine && (isWritten || last.text.length + text.length > paragraphLength))) {
      items.push({ text, sentences: [sentence] });
      continue;
    }
    // Speech without full stops keeps its lines: nobody said where the sentences end.
    const ends = /[.!?。！？…:：]["'”’」』)]*$/.test(last.text);
    last.text += (ends ? material.language.wordSpace : '\n') + text;
    last.sentences.push(sentence);
  }
  return items.map(({ text, sentences: own }) => ({ text, sources: referencesTo(own) }));
}

const outlineShare = 0.2;
const mostOutlinePoints = 7;

function outline(source: Source, { sentences, vocabulary }: Chapter) {
  const { material, findings } = source;
  const kinds = new Map<Sentence, { type: ContentItemType; assigneeHint?: string }>();
  for (const { evidence } of findings.decisions) mark(evidence, { type: ContentItemType.DECISION });
  for (const { evidence, owner } of findings.tasks)
    mark(evidence, { type: ContentItemType.ACTION, assigneeHint: owner });
  for (const { sentence } of findings.warnings) mark([sentence], { type: ContentItemType.RISK });
  for (const { evidence, answer } of findings.questions)
    if (answer === undefined) mark(evidence, { type: ContentItemType.QUESTION });
  function mark([first]: Sentence[], kind: { type: ContentItemType; assigneeHint?: string }) {
    if (first) kinds.set(first, kind);
  }

  const marked = sentences.filter((sentence) => kinds.has(sentence));
  const wanted = Math.min(mostOutlinePoints, Math.max(2, Math.round(sentences.length * outlineShare)));
  const telling = mostTelling(
    material,
    vocabulary,
    sentences.filter((sentence) => !kinds.has(sentence)),
    wanted,
  );
  return [...marked, ...telling]
    .sort((one, other) => one.index - other.index)
    .map((sentence) => ({
      text: material.language.withoutLeadIn(sentence.text),
      type: ContentItemType.NORMAL,
      ...kinds.get(sentence),
      sources: referencesTo([sentence]),
    }));
}

const mostTopics = 5;
const sentencesOfATopic = 3;
/** "Phone" is a topic only where everybody keeps coming back to it. */
const sentencesOfAWord = 5;

export function topicsSection({ material, vocabulary }: Source): SummarizeTemplate | undefined {
  const used = new Set<Sentence>();
  const topics = [];
  const often = vocabulary.phrases.filter(
    ({ sentences, keys }) => sentences.length >= (keys.length > 1 ? sentencesOfATopic : sentencesOfAWord),
  );
  for (const { shown, sentences } of distinctPhrases(often, mostTopics)) {
    const free = sentences.filter((sentence) => !used.has(sentence));
    const [best] = mostTelling(material, vocabulary, free, 1);
    if (!best) continue;
    used.add(best);
    topics.push({
      title: capitalised(shown),
      summary: material.language.withoutLeadIn(best.text),
      sources: referencesTo([best, ...free.filter((sentence) => sentence !== best).slice(0, 2)]),
    });
  }
  return topics.length > 1 ? section('topics', { case: 'topicsTemplate', value: { topics } }) : undefined;
}

export function chaptersSection({ material, chapters }: Source): SummarizeTemplate | undefined {
  const titled = chapters.filter(({ title }) => title);
  if (titled.length < 2 || isShownInFull(material)) return undefined;
  return section('chapters', {
    case: 'chaptersTemplate',
    value: {
      chapters: titled.map(({ title, sentences, vocabulary }) => {
        const telling = mostTelling(material, vocabulary, sentences, 1);
        return {
          title,
          summary: telling.map(({ text }) => material.language.withoutLeadIn(text)).join(''),
          // The first reference is where a jump lands: the beginning of the chapter.
          sources: referencesTo([...sentences.slice(0, 1), ...telling]),
        };
      }),
    },
  });
}

const leastBranches = 3;
const leaves = 4;

const longestLeaf = 60;

export function mindmapSection(source: Source, title: string): SummarizeTemplate | undefined {
  const { material, chapters, findings } = source;
  const branches = chapters.filter((chapter) => chapter.title);
  if (!title || branches.length < leastBranches || isShownInFull(material)) return undefined;
  return section('mindmap', {
    case: 'mindmapTemplate',
    value: {
      root: {
        title,
        children: branches.map(({ title: branch, sentences, vocabulary }) => {
          const decided = findings.decisions
            .filter(({ evidence: [first] }) => first && sentences.includes(first))
            .map(({ decision, evidence }) => ({ title: gistOf(source, { text: decision }), said: evidence }))
            .filter((leaf) => leaf.title.length <= longestLeaf);
          const subjects = distinctPhrases(
            vocabulary.phrases.filter(
              ({ shown, count }) => count > 1 && !branch.toLowerCase().includes(shown.toLowerCase()),
            ),
            leaves,
          ).map(({ shown, sentences: said }) => ({ title: capitalised(shown), said }));
          return {
            title: branch,
            sources: referencesTo(sentences.slice(0, 1)),
            children: [...decided, ...subjects]
              .slice(0, leaves)
              .map((leaf) => ({ title: leaf.title, sources: referencesTo(leaf.said.slice(0, 1)) })),
          };
        }),
      },
    },
  });
}
