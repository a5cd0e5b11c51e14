// What a lesson explains: terms, in the words of whoever defined them.
import { SummaryMode, type SummarizeTemplate } from '../../../src/schema/gen/summary/v1/document_pb';
import { referencesTo } from '../material';
import { section, type Source } from './section';

export function knowledgeSection({ material, mode }: Source): SummarizeTemplate | undefined {
  if (mode !== SummaryMode.CLASSROOM) return undefined;
  const points = new Map(
    material.sentences
      .toReversed()
      .flatMap((sentence) =>
        sentence.reading.does === 'define'
          ? [[sentence.reading.term, { ...sentence.reading, sentence }]]
          : [],
      ),
  );
  const explained = [...points.values()].toReversed();
  const knowledgePoints = explained.map(({ term, meaning, sentence }, index) => ({
    knowledgePointId: `point-${index + 1}`,
    title: term,
    definition: meaning,
    sources: referencesTo([sentence]),
  }));
  return section(
    'knowledge',
    { case: 'knowledgePointsTemplate', value: { knowledgePoints } },
    explained.map(({ sentence }) => sentence),
  );
}
