import { useTranslation } from 'react-i18next';
import { Button } from '../../core/ui/Button';
import { Modal } from '../../core/ui/Modal';
import type { RecordingPermission } from './recordingPermissions';

interface PermissionDialogProps {
  /** The missing permission; the dialog is open while there is one. */
  issue: RecordingPermission | null;
  message: string | null;
  onOpenSettings: () => void;
  onRecheck: () => void;
  onClose: () => void;
}

/** The operating system refuses to let the client record: says where to allow it, and tries again. */
export function PermissionDialog({
  issue,
  message,
  onOpenSettings,
  onRecheck,
  onClose,
}: PermissionDialogProps) {
  const { t } = useTranslation();
  const hintKey =
    issue === 'system-audio' ? 'record.permission.systemAudioHint' : 'record.permission.microphoneHint';
  return (
    <Modal open={issue !== null} onClose={onClose} title={t('record.permission.title')} closeOnEscape>
      {message && <p>{message}</p>}
      <p className="pv-muted">{t(hintKey)}</p>
      <div className="pv-guide__buttons">
        <Button variant="secondary" onClick={onOpenSettings}>
          {t('record.permission.openSettings')}
        </Button>
        <Button onClick={onRecheck}>{t('record.permission.recheck')}</Button>
      </div>
    </Modal>
  );
}
