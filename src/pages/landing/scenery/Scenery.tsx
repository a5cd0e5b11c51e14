// All that moves behind the chapters, from back to front.
import { SignalField } from '../signalField/SignalField';
import { ParticleField } from './ParticleField';
import { PointerLattice } from './PointerLattice';

export function Scenery() {
  return (
    <div className="pv-promo-scenery" aria-hidden="true">
      <SignalField />
      <ParticleField />
      <div className="pv-promo-veil" />
      <PointerLattice />
    </div>
  );
}
