import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Spinner } from './Spinner';

/** By now the page itself shows such a ring (index.html): here it must go on, not vanish and fade in again. */
const startIsSlow = performance.now() > 600;
/** A slow line needs less. */
const patienceMs = 8000;

/**
 * Stands in for a page while its code or the session loads. Fades in late, so that a quick load doesn't flicker, and in the end
 * says why it takes so long.
 */
export function FullScreenSpinner() {
  const { t } = useTranslation();
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), patienceMs);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div className={`pv-full-screen-spinner ${startIsSlow ? 'is-slow' : ''}`}>
      <Spinner size={32} />
      <p role="status">{isLate && t('errors.serviceSilent')}</p>
    </div>
  );
}
