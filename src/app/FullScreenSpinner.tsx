import { Spinner } from '../core/ui/Spinner';

/** Stands in for a page while its code or the session loads. Fades in late, so that a quick load doesn't flicker. */
export function FullScreenSpinner() {
  return (
    <div className="pv-full-screen-spinner">
      <Spinner size={32} />
    </div>
  );
}
