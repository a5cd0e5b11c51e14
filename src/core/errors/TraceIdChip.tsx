import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { shortTraceId } from './apiError';

const copiedShownMs = 1500;

/** Shows an issue's id short, and copies it whole for support. */
export function TraceIdChip({ traceId, className = '' }: { traceId: string; className?: string }) {
  const { t } = useTranslation();
  const [copied, setCopied] = useState(false);

  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), copiedShownMs);
    return () => clearTimeout(timer);
  }, [copied]);

  async function copy() {
    try {
      // Only https and localhost have a clipboard.
      await navigator.clipboard.writeText(traceId);
      setCopied(true);
    } catch {
      // The whole id can still be read in the tooltip.
    }
  }

  if (!traceId) return null;
  return (
    <button
      type="button"
      className={`pv-trace-chip ${className}`}
      title={traceId}
      onClick={() => void copy()}
    >
      {copied ? t('errors.traceCopied') : t('errors.traceId', { id: shortTraceId(traceId) })}
    </button>
  );
}
