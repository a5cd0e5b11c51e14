import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useServiceReturn } from './useReturn';

interface RetryProps {
  message?: ReactNode;
  onRetry?: () => void;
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
}: RetryProps & { onRetry: () => void; className?: string }) {
  const { t } = useTranslation();
  useServiceReturn(onRetry);
  return (
    <div className={`pv-inline-retry ${className}`} role="status">
      <span>{message || t('common.loadFailed')}</span>
      <RetryButton label={retryLabel} onRetry={onRetry} />
    </div>
  );
}

function RetryButton({ label, onRetry }: { label: string | undefined; onRetry: () => void }) {
  const { t } = useTranslation();
  return (
    <button type="button" className="pv-text-action" onClick={() => onRetry()}>
      {label || t('common.retry')}
    </button>
  );
}
