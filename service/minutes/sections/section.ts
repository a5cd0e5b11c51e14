// What all sections of a summary document are made from, and with.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import {
  SummarizeTemplateSchema,
  SummaryMode,
  TemplateOrigin,
  type SummarizeTemplate,
} from '../../../src/schema/gen/summary/v1/document_pb';
import type { Chapter } from '../chapters';
import type { Findings } from '../conversation';
import { replyTo } from '../exchange';
import type { Material, Passage, Sentence } from '../material';
import { mayBeWrong, questionBefore, type Vocabulary } from '../vocabulary';
import { clip } from '../wording';

/** Everything that sections are made from, read once. */
export interface Source {
  material: Material;
  findings: Findings;
  chapters: Chapter[];
  vocabulary: Vocabulary;
  mode: SummaryMode;
  /** Several people without an agenda: single sentences of theirs tell nobody else anything. */
  isFreeTalk: boolean;
}

/** Fewer are half a thought: "the app, please". */
const wordsOfAThought = 3;

/** In a meeting, what is understood alone, and what nobody said no to. */
export function isClear({ material, mode }: Source, sentence: Sentence): boolean {
  if (mode !== SummaryMode.MEETING) return true;
  const { language, nameOf } = material;
  const { text, words, reading } = sentence;
  const leans =
    language.pointsBack(text) ||
    language.leansOnOthers(language.withoutLeadIn(text)) ||
    questionBefore(material, sentence) !== undefined;
  const isWhole =
    reading.does === 'decide' || words.filter(({ shown }) => !nameOf(shown)).length >= wordsOfAThought;
  const isRefused = replyTo(material, sentence)?.reply === 'refuses';
  return isWhole && !leans && !isRefused;
}

export type Content = MessageInitShape<typeof SummarizeTemplateSchema>['template'];

export function section(
  templateId: string,
  template: Content,
  evidence: readonly Passage[] = [],
  isOnlyLikely = false,
): SummarizeTemplate {
  return create(SummarizeTemplateSchema, {
    templateId,
    template,
    needsReview: isOnlyLikely || evidence.some(({ line }) => mayBeWrong(line)),
    revision: 1n,
    origin: TemplateOrigin.GENERATED,
  });
}

export const longestTitle = 160;

/** A sentence as a heading, without "we decided to" and "one risk is that": the section says so already. */
export function gistOf({ material: { language } }: Source, { text }: Pick<Sentence, 'text'>): string {
  return clip(language.gist(text).replace(/[.。?？]$/, ''), longestTitle);
}
