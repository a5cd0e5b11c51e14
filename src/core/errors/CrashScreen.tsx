import { useTranslation } from 'react-i18next';
import { Button } from '../ui/Button';
import { TraceIdChip } from './TraceIdChip';

/** All that was there is gone: a screen reader says what stands there now, and the keyboard goes on from here. */
const takeFocus = (heading: HTMLElement | null) => heading?.focus();

export function CrashScreen({ traceId }: { traceId: string }) {
  const { t } = useTranslation();
  return (
    <main className="pv-crash">
      <h1 ref={takeFocus} tabIndex={-1} className="pv-h1">
        {t('errors.crashTitle')}
      </h1>
      <p className="pv-muted">{t('errors.crashHint')}</p>
      <TraceIdChip traceId={traceId} />
      <Button onClick={() => location.reload()}>{t('errors.crashReload')}</Button>
    </main>
  );
}
