import { useState, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { refusePress } from './Button';
import { useServiceReturn } from './useReturn';

interface RetryProps {
  message?: ReactNode;
  /** The button is busy for as long as the promise that this may return. */
  onRetry?: () => unknown;
  retryLabel?: string;
}

/** Something failed, and the user should know. */
export function ErrorBanner({ message, onRetry, retryLabel }: RetryProps) {
  return (
    <div className="pv-error-banner" role="alert">
      <span className="pv-error-banner__message">{message}</span>
      {onRetry && <RetryButton label={retryLabel} onRetry={onRetry} />}
    </div>
  );
}

/** One quiet line in the place of a part that could not be loaded. When the service is back, nobody has to press. */
export function InlineRetry({
  message,
  onRetry,
  retryLabel,
  className = '',
}: RetryProps & { onRetry: () => unknown; className?: string }) {
  const { t } = useTranslation();
  useServiceReturn(onRetry);
  return (
    <div className={`pv-inline-retry ${className}`} role="status">
      <span>{message || t('common.loadFailed')}</span>
      <RetryButton label={retryLabel} onRetry={onRetry} />
    </div>
  );
}

function RetryButton({ label, onRetry }: { label: string | undefined; onRetry: () => unknown }) {
  const { t } = useTranslation();
  const [isBusy, setBusy] = useState(false);

  async function press() {
    setBusy(true);
    try {
      await onRetry();
    } finally {
      setBusy(false);
    }
  }
  return (
    <button
      type="button"
      className="pv-text-action"
      aria-disabled={isBusy || undefined}
      aria-busy={isBusy || undefined}
      onClick={isBusy ? refusePress : () => void press()}
    >
      {label || t('common.retry')}
    </button>
  );
}
