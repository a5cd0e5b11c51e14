/*
 * Tells what recording needs in words chosen for the platform in the guide's snapshot. One guide
 * object feeds the text, the button and the dialog, so the three agree. While the recorder runs or
 * is stopping, nothing is drawn, the dialog included.
 */
import { Info, ShieldCheck } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useAuthStore } from '../../core/auth/authStore';
import { RecordingGuideDialog } from '../../recording/permissions/RecordingGuideDialog';
import { recordingGuideNoticeKey, useRecordingGuide } from '../../recording/permissions/useRecordingGuide';
import { useRecorderStore } from '../../recording/recorder/recorderStore';
import './notices.css';

/** On the record page: what recording needs here, with the guide that explains it. */
export function RecordingPermissionNotice() {
  const { t } = useTranslation();
  const userId = useAuthStore(({ user }) => user?.id);
  const guide = useRecordingGuide(userId);
  const isLive = useRecorderStore(({ recording, stopping }) => recording || stopping);
  // The words and notes need the room.
  if (isLive) return null;
  // Without a snapshot the microphone counts as not granted: Info is shown, and the text below
  // falls back to the one for 'web'.
  const Icon = guide.snapshot?.microphone === 'granted' ? ShieldCheck : Info;
  return (
    <>
      <section className="pv-recording-permission-notice" aria-label={t('record.guide.view')}>
        <Icon size={14} aria-hidden="true" />
        <p role="note">
          {t(recordingGuideNoticeKey(guide.snapshot?.platform ?? 'web'))}{' '}
          <button type="button" className="pv-text-action" onClick={guide.show}>
            {t('record.guide.view')}
          </button>
        </p>
      </section>
      <RecordingGuideDialog guide={guide} />
    </>
  );
}
