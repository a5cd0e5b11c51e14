import { useId, type ReactNode } from 'react';
import { DialogLayer } from './DialogLayer';

interface BottomSheetProps {
  open: boolean;
  onClose: () => void;
  title?: ReactNode;
  /** Names the sheet for screen readers when there is no title. */
  ariaLabel?: string;
  children: ReactNode;
}

/** A dialog that slides up from the bottom edge, within reach of the thumb. */
export function BottomSheet({ open, onClose, title, ariaLabel, children }: BottomSheetProps) {
  const titleId = useId();
  return (
    <DialogLayer
      open={open}
      onClose={onClose}
      labelledBy={title ? titleId : undefined}
      ariaLabel={ariaLabel}
      className="pv-sheet"
    >
      {title && (
        <p id={titleId} className="pv-label pv-sheet__title">
          {title}
        </p>
      )}
      {children}
    </DialogLayer>
  );
}
