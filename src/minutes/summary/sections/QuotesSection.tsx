import { AudioLines, Quote as QuoteMark } from 'lucide-react';
import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { SummarySectionShell } from '../SummarySectionShell';
import './quotes.css';

export function QuotesSection({ section }: { section: SummarySectionOf<'quotes'> }) {
  const { quotes } = section;
  return (
    <SummarySectionShell section={section} kind="quotes" count={quotes.length}>
      <div className="pv-final-summary-quotes">
        {quotes.map(({ content, speaker, context, source }, index) => (
          <SourceLink
            key={index}
            sources={source ? [source] : []}
            className="pv-final-summary-glass pv-final-summary-quote"
          >
            <QuoteMark size={22} className="pv-final-summary-quote__mark" aria-hidden="true" />
            <div className="pv-final-summary-quote__words">
              <InlineMarkdown text={content} />
            </div>
            {(speaker || context) && (
              <div className="pv-final-summary-quote__meta">
                {speaker && (
                  <span className="pv-final-summary-quote__speaker">
                    <AudioLines size={13} aria-hidden="true" />
                    {speaker}
                  </span>
                )}
                {context && <span>{context}</span>}
              </div>
            )}
          </SourceLink>
        ))}
      </div>
    </SummarySectionShell>
  );
}
