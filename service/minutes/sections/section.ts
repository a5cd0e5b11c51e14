// What all sections of a summary document are made from, and with.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import {
  SummarizeTemplateSchema,
  TemplateOrigin,
  type SummarizeTemplate,
} from '../../../src/schema/gen/summary/v1/document_pb';
import type { Chapter } from '../chapters';
import type { Findings } from '../conversation';
import type { Material, Passage, Sentence } from '../material';
import { mayBeWrong, type Vocabulary } from '../vocabulary';
import { clip } from '../wording';

/** Everything that sections are made from, read once. */
export interface Source {
  material: Material;
  findings: Findings;
  chapters: Chapter[];
  vocabulary: Vocabulary;
  isLesson: boolean;
}

export type Content = MessageInitShape<typeof SummarizeTemplateSchema>['template'];

export function section(
  templateId: string,
  template: Content,
  evidence: readonly Passage[] = [],
): SummarizeTemplate {
  return create(SummarizeTemplateSchema, {
    templateId,
    template,
    needsReview: evidence.some(({ line }) => mayBeWrong(line)),
    revision: 1n,
    origin: TemplateOrigin.GENERATED,
  });
}

export const longestTitle = 160;

/** A sentence as a heading, without "we decided to" and "one risk is that": the section says so already. */
export function gistOf({ material: { language } }: Source, { text }: Pick<Sentence, 'text'>): string {
  return clip(language.gist(text).replace(/[.。?？]$/, ''), longestTitle);
}
