import type { SVGProps } from 'react';
import type { RadarPoint, SkinSlotProps } from '../../core/ui/SkinSlot';

type PathStyle = Omit<SVGProps<SVGPathElement>, 'd'>;
type PathThrough = (points: readonly RadarPoint[]) => string;

type RadarPathProps = SkinSlotProps['profile.radar.path'] & {
  look: { outerRing: PathStyle; innerRing: PathStyle; data: PathStyle };
  /** Straight edges unless the skin has others; the data's are the rings' unless it has its own. */
  ringPath?: PathThrough;
  dataPath?: PathThrough;
};

export function RadarPath({
  points,
  kind,
  outermost,
  look,
  ringPath = closedPolylinePath,
  dataPath = ringPath,
}: RadarPathProps) {
  if (kind === 'data') return <path d={dataPath(points)} {...look.data} />;
  return <path d={ringPath(points)} {...(outermost ? look.outerRing : look.innerRing)} />;
}

export function closedPolylinePath(points: readonly RadarPoint[], decimals = 2): string {
  const corners = points.map((point) => point.map((value) => value.toFixed(decimals)).join(' '));
  return `M${corners.join(' L')} Z`;
}
