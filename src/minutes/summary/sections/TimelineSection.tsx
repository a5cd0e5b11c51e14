import { useTranslation } from 'react-i18next';
import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { ClampedText } from '../ClampedText';
import { pointInTime } from '../dates';
import { SummarySectionShell } from '../SummarySectionShell';
import './timeline.css';

export function TimelineSection({ section }: { section: SummarySectionOf<'timeline'> }) {
  // Another language writes the times anew.
  useTranslation();
  const { events } = section;
  return (
    <SummarySectionShell section={section} kind="timeline" count={events.length}>
      <ol className="pv-final-summary-glass pv-final-summary-timeline">
        {events.map(({ time, time_is_text, title, content, sources }, index) => (
          <li key={index} className="pv-final-summary-timeline__event">
            <span className="pv-final-summary-timeline__rail">
              <span className="pv-final-summary-timeline__dot" />
            </span>
            <SourceLink sources={sources}>
              {time && (
                <div className="pv-final-summary-timeline__time">
                  {time_is_text ? time : pointInTime(time)}
                </div>
              )}
              <div className="pv-summary-title">
                <InlineMarkdown text={title} />
              </div>
              {content && <ClampedText text={content} lines={3} />}
            </SourceLink>
          </li>
        ))}
      </ol>
    </SummarySectionShell>
  );
}
