import { ChevronDown, Quote } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SourceReferenceRecord } from '../../api/records/summaryDocument';
import { formatClock } from '../../core/time/format';
import { SourceLink } from '../transcript/SourceLink';

/** The words that an item rests on, folded away at first. */
export function EvidenceList({ sources }: { sources: readonly SourceReferenceRecord[] }) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  if (sources.length === 0) return null;

  function placeOf({ locator }: SourceReferenceRecord): string {
    if (locator?.kind === 'transcript')
      return t('summary.recordingEvidence', { time: formatClock(locator.start_ms / 1000) });
    if (locator?.kind === 'text') return t('summary.textEvidence', { offset: locator.start_offset });
    return t('summary.genericEvidence');
  }
  return (
    <div className="pv-final-summary-evidence">
      <button
        type="button"
        className="pv-final-summary-evidence__toggle"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        {t('summary.viewEvidence', { n: sources.length })}
        <ChevronDown size={13} aria-hidden="true" />
      </button>
      {open && (
        <ul className="pv-final-summary-evidence__list">
          {sources.map((source, index) => (
            <li key={index}>
              {/* Each leads to its own words, and not to those of the item. */}
              <SourceLink sources={[source]}>
                <div className="pv-final-summary-evidence__meta">
                  <Quote size={13} aria-hidden="true" />
                  {placeOf(source)}
                </div>
                {source.text && (
                  <blockquote>
                    {source.speaker && `${source.speaker}: `}
                    {source.text}
                  </blockquote>
                )}
              </SourceLink>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
