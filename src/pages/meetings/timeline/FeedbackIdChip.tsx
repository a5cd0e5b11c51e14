/*
 * Shows a trace id in a small button that copies it when pressed, and swaps the copy icon for a
 * check mark while useCopied reports it as copied.
 */
import { Check, Copy } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useCopied } from '../../../core/ui/useCopied';

/** By this id support finds what became of a moment. */
export function FeedbackIdChip({ traceId, className = '' }: { traceId: string; className?: string }) {
  const { t } = useTranslation();
  const [copied, copy] = useCopied(traceId);
  // Used twice, as the visible text and within the accessible name; the tooltip has the bare id.
  const text = t('timeline.feedbackId', { id: traceId });
  return (
    <button
      type="button"
      className={`pv-mono ${className}`}
      title={traceId}
      aria-label={`${text} · ${t('common.copy')}`}
      onClick={() => void copy()}
    >
      <span className="pv-truncate">{text}</span>
      {copied ? (
        <Check size={12} role="img" aria-label={t('common.copied')} />
      ) : (
        <Copy size={12} aria-hidden="true" />
      )}
    </button>
  );
}
