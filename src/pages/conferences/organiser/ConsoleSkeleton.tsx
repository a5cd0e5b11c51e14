/*
 * Placeholder blocks for a console that is still loading, announced to screen readers as a single
 * labelled status.
 */
import { useTranslation } from 'react-i18next';
import { Skeleton } from '../../../core/ui/Skeleton';

export function ConsoleSkeleton() {
  const { t } = useTranslation();
  return (
    <div className="pv-console-skeleton" role="status" aria-label={t('common.loading')}>
      <Skeleton className="pv-console-skeleton__head" />
      <Skeleton className="pv-console-skeleton__content" />
    </div>
  );
}
