import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { Avatar } from '../../../core/ui/Avatar';
import { SourceLink } from '../../transcript/SourceLink';
import { ClampedText } from '../ClampedText';
import { DividedList, KeyPointList, Marked } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';

export function SpeakersSection({ section }: { section: SummarySectionOf<'speakers'> }) {
  const { speakers } = section;
  return (
    <SummarySectionShell section={section} kind="speakers" count={speakers.length}>
      <DividedList>
        {speakers.map(({ name, summary, key_points, sources }, index) => (
          <SourceLink key={index} sources={sources}>
            <Marked mark={<Avatar name={name} size={30} tinted />}>
              <div className="pv-summary-title">{name}</div>
              {summary && <ClampedText text={summary} lines={3} />}
              <KeyPointList points={key_points} />
            </Marked>
          </SourceLink>
        ))}
      </DividedList>
    </SummarySectionShell>
  );
}
