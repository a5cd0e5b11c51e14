import { Spinner } from '../core/ui/Spinner';

/** By now the page itself shows such a ring (index.html): here it must go on, not vanish and fade in again. */
const startIsSlow = performance.now() > 600;

/** Stands in for a page while its code or the session loads. Fades in late, so that a quick load doesn't flicker. */
export function FullScreenSpinner() {
  return (
    <div className={`pv-full-screen-spinner ${startIsSlow ? 'is-slow' : ''}`}>
      <Spinner size={32} />
    </div>
  );
}
