import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { ClampedText } from '../ClampedText';
import { Disc, DividedList, KeyPointList, Marked } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';

export function ChaptersSection({ section }: { section: SummarySectionOf<'chapters'> }) {
  const { chapters } = section;
  return (
    <SummarySectionShell section={section} kind="chapters" count={chapters.length}>
      <DividedList>
        {chapters.map(({ title, summary, key_points, sources }, index) => (
          <SourceLink key={index} sources={sources}>
            <Marked mark={<Disc>{index + 1}</Disc>}>
              <div className="pv-summary-title">
                <InlineMarkdown text={title} />
              </div>
              {summary && <ClampedText text={summary} lines={3} />}
              <KeyPointList points={key_points} />
            </Marked>
          </SourceLink>
        ))}
      </DividedList>
    </SummarySectionShell>
  );
}
