import { useId, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { DialogLayer } from './DialogLayer';

interface ModalProps {
  open: boolean;
  onClose: () => void;
  /** Shown beside a close button; without it the children fill the panel alone. */
  title?: ReactNode;
  /** Names the dialog for screen readers when there is no title. */
  ariaLabel?: string;
  /** Not by default: most modals hold a form, and a key pressed to leave a field must not cost what was written. */
  closeOnEscape?: boolean;
  /** "wide" for tables and lists to choose from. */
  width?: 'normal' | 'wide';
  children: ReactNode;
}

/** A dialog in the middle of the window. */
export function Modal({
  open,
  onClose,
  title,
  ariaLabel,
  closeOnEscape = false,
  width = 'normal',
  children,
}: ModalProps) {
  const { t } = useTranslation();
  const titleId = useId();
  return (
    <DialogLayer
      open={open}
      onClose={onClose}
      closeOnEscape={closeOnEscape}
      labelledBy={title ? titleId : undefined}
      ariaLabel={ariaLabel}
      className={`pv-card pv-modal ${width === 'wide' ? 'pv-modal--wide' : ''}`}
    >
      {title && (
        <div className="pv-modal__head">
          <h2 id={titleId} className="pv-modal__title">
            {title}
          </h2>
          <button
            type="button"
            className="pv-icon-action"
            aria-label={t('common.cancel')}
            data-overlay-close
            onClick={onClose}
          >
            ×
          </button>
        </div>
      )}
      {children}
    </DialogLayer>
  );
}
