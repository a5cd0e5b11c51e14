import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from './Button';
import { Modal } from './Modal';

interface ConfirmDialogProps {
  open: boolean;
  title: string;
  description?: ReactNode;
  confirmLabel?: string;
  cancelLabel?: string;
  /** Confirming destroys something. */
  danger?: boolean;
  loading?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks before something that can't be taken back. */
export function ConfirmDialog({
  open,
  title,
  description,
  confirmLabel,
  cancelLabel,
  danger = false,
  loading = false,
  onConfirm,
  onCancel,
}: ConfirmDialogProps) {
  const { t } = useTranslation();
  return (
    <Modal open={open} onClose={onCancel} ariaLabel={title} closeOnEscape>
      <h2 className="pv-modal__title">{title}</h2>
      {description && <p className="pv-confirm__description pv-muted">{description}</p>}
      <div className="pv-modal__actions">
        <Button type="button" variant="secondary" disabled={loading} onClick={onCancel}>
          {cancelLabel || t('common.cancel')}
        </Button>
        <Button type="button" variant={danger ? 'danger' : 'primary'} loading={loading} onClick={onConfirm}>
          {confirmLabel || t('common.confirm')}
        </Button>
      </div>
    </Modal>
  );
}
