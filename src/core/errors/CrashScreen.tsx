import { useTranslation } from 'react-i18next';
import { Button } from '../ui/Button';
import { TraceIdChip } from './TraceIdChip';

export function CrashScreen({ traceId }: { traceId: string }) {
  const { t } = useTranslation();
  return (
    <main className="pv-crash">
      <h1 className="pv-h1">{t('errors.crashTitle')}</h1>
      <p className="pv-muted">{t('errors.crashHint')}</p>
      <TraceIdChip traceId={traceId} />
      <Button onClick={() => location.reload()}>{t('errors.crashReload')}</Button>
    </main>
  );
}
