/*
 * Shows the folder for recordings and lets the user choose another, through the bridge of the
 * desktop app. Without a bridge nothing is drawn. The outer component does that check, so the
 * inner one can run its hooks with a bridge at hand.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { recordingStorageBridge, type RecordingStorageBridge } from '../../../core/platform/desktopBridge';
import { useToast } from '../../../core/ui/toast';
import { SettingsRow } from './SettingsRow';

/** Where the desktop app keeps recordings; in a browser there is no such place. */
export function RecordingFolderRow() {
  const storage = recordingStorageBridge();
  return storage ? <FolderRow storage={storage} /> : null;
}

function FolderRow({ storage }: { storage: RecordingStorageBridge }) {
  const { t } = useTranslation();
  const showToast = useToast();
  const [folder, setFolder] = useState('');
  const [unreadable, setUnreadable] = useState(false);

  useEffect(() => {
    // An answer that comes after unmounting, or from an earlier bridge, must not set state any
    // more; the cleanup turns this off.
    let isShown = true;
    storage.getSettings().then(
      ({ directory }) => isShown && setFolder(directory),
      () => isShown && setUnreadable(true),
    );
    return () => {
      isShown = false;
    };
  }, [storage]);

  async function choose() {
    // A rejection becomes undefined and so takes the same way as an answer without a directory: a
    // toast, with the row left as it was.
    const chosen = await storage.chooseDirectory().catch(() => undefined);
    if (!chosen?.directory) return showToast(t('settings.recordingStorageChangeFailed'), 'error');
    setFolder(chosen.directory);
    // Takes back an earlier reading failure, as the folder is known now.
    setUnreadable(false);
  }

  return (
    <SettingsRow
      label={t('settings.recordingStorage')}
      value={folder}
      placeholder={t(unreadable ? 'settings.recordingStorageReadFailed' : 'common.loading')}
      monospace
      action={{ label: t('settings.recordingStorageChange'), onClick: () => void choose() }}
    />
  );
}
