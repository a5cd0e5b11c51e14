import { useEffect, useRef, useState } from 'react';
import { useReducedMotion } from '../../../core/ui/reducedMotion';
import { startSignalField } from './startSignalField';

/** The landing page's background; a still one where the visitor wants no motion or the browser has no GPU for us. */
export function SignalField() {
  const reducedMotion = useReducedMotion();
  const [failed, setFailed] = useState(false);
  const place = useRef<HTMLDivElement>(null);
  const still = reducedMotion || failed;

  useEffect(() => {
    if (still) return;
    return startSignalField(place.current!, () => setFailed(true));
  }, [still]);

  // Keys, since the canvas must not stay behind in an element that is used again.
  if (still) return <div key="still" className="pv-promo-fallback" aria-hidden="true" />;
  return <div key="moving" ref={place} className="pv-promo-canvas" aria-hidden="true" />;
}
