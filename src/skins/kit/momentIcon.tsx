import type { ComponentProps, ReactNode } from 'react';
import type { SkinSlotProps } from '../../core/ui/SkinSlot';
import { Drawing } from './Drawing';

type MomentIconProps = SkinSlotProps['icon.momentType'];

/** The view for a moment's kind, from a skin's signs on a grid of 24 and its pen. */
export function momentIcon(
  signs: Record<MomentIconProps['kind'], ReactNode>,
  pen: Partial<ComponentProps<typeof Drawing>>,
) {
  return function MomentIcon({ kind, size = 14 }: MomentIconProps) {
    return (
      <Drawing grid={24} size={size} {...pen}>
        {signs[kind]}
      </Drawing>
    );
  };
}
