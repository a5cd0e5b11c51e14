import { Sparkle } from 'lucide-react';
import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { ClampedText } from '../ClampedText';
import { SummarySectionShell } from '../SummarySectionShell';
import './topics.css';

export function TopicsSection({ section }: { section: SummarySectionOf<'topics'> }) {
  const { topics } = section;
  return (
    <SummarySectionShell section={section} kind="topics" count={topics.length}>
      <ol className="pv-final-summary-topics">
        {topics.map(({ title, summary, sources }, index) => (
          <li key={index}>
            <SourceLink sources={sources} className="pv-final-summary-topic">
              <span className="pv-final-summary-topic__number">{index + 1}</span>
              <div>
                <div className="pv-summary-title pv-summary-title--large">
                  <InlineMarkdown text={title} />
                  {index === 0 && (
                    <Sparkle size={12} className="pv-final-summary-topic__first" aria-hidden="true" />
                  )}
                </div>
                {summary && <ClampedText text={summary} />}
              </div>
            </SourceLink>
          </li>
        ))}
      </ol>
    </SummarySectionShell>
  );
}
