import type { ReactNode } from 'react';
import { Portal } from './Portal';
import { useOverlay } from './useOverlay';
import { Frozen, usePresence } from './usePresence';

interface DialogLayerProps {
  open: boolean;
  /** Asked for by a press beside the dialog, and by Escape unless `closeOnEscape` is false. */
  onClose: () => void;
  closeOnEscape?: boolean;
  /** The id of the heading that names the dialog, or else its name. */
  labelledBy?: string;
  ariaLabel?: string;
  className: string;
  children: ReactNode;
}

/** What every dialog is: a panel over a dimmed page that keeps the focus until it closes. */
export function DialogLayer({
  open,
  onClose,
  closeOnEscape = true,
  labelledBy,
  ariaLabel,
  className,
  children,
}: DialogLayerProps) {
  const panel = useOverlay<HTMLDivElement>({ open, onClose, closeOnEscape });
  const present = usePresence(open, panel);
  if (!present) return null;
  return (
    <Portal>
      <div className={`pv-overlay ${open ? '' : 'is-leaving'}`}>
        {/* Takes the second press of a double click: the one that opened the dialog shall not close it, and while the mask
            fades out, the one that closed it shall not reach the page. */}
        <div
          className="pv-mask"
          aria-hidden="true"
          onClick={({ detail }) => open && detail < 2 && onClose()}
        />
        <div
          ref={panel}
          role="dialog"
          aria-modal="true"
          aria-labelledby={labelledBy}
          aria-label={labelledBy ? undefined : ariaLabel}
          tabIndex={-1}
          className={className}
          inert={!open}
        >
          <Frozen frozen={!open}>{children}</Frozen>
        </div>
      </div>
    </Portal>
  );
}
