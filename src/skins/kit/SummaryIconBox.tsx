import type { ComponentProps, ReactNode } from 'react';
import type { SkinSlotProps } from '../../core/ui/SkinSlot';
import { Drawing } from './Drawing';

type SummaryIconBoxProps = SkinSlotProps['summary.icon'] & {
  /** The skin's signs by section kind; the other kinds keep the plain icon. */
  signs: { readonly [kind: string]: ReactNode };
  pen: Partial<ComponentProps<typeof Drawing>>;
};

/** The box in front of a section's title. Its look comes from the skin's rules for `.pv-summary-icon`. */
export function SummaryIconBox({ kind, tone, signs, pen, children }: SummaryIconBoxProps) {
  return (
    <span className={`pv-summary-icon ${tone}`} aria-hidden="true">
      {signs[kind] ? (
        <Drawing grid={24} size={15} {...pen}>
          {signs[kind]}
        </Drawing>
      ) : (
        children
      )}
    </span>
  );
}
