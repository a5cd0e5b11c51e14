/*
 * Renders a button labelled with the first eight characters of the id, or with a notice once
 * `useCopied` reports the copy.
 */
import { useTranslation } from 'react-i18next';
import { useCopied } from '../ui/useCopied';
import { shortTraceId } from './apiError';

/** Shows an issue's id short, and copies it whole for support. */
export function TraceIdChip({ traceId, className = '' }: { traceId: string; className?: string }) {
  const { t } = useTranslation();
  const [copied, copy] = useCopied(traceId);
  // Stands after the hooks, because React needs them called in the same order on every render.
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
