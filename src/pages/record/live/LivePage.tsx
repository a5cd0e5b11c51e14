import { useTranslation } from 'react-i18next';
import { transcriptWindowBridge } from '../../../core/platform/desktopBridge';
import { routes } from '../../../core/routes';
import { useToast } from '../../../core/ui/toast';
import { usePolling } from '../../../core/ui/usePolling';
import { useRecorderStore } from '../../../recording/recorder/recorderStore';
import { openTranscriptWindow } from '../../../recording/recorder/transcriptWindow';
import { useFileArrival } from '../capture/useFileArrival';
import type { ConferenceLink } from './ConferenceBox';
import { LiveRecordingView } from './LiveRecordingView';

/** What is said meanwhile may be public without the speaker's knowledge. */
const attachmentPollMs = 3000;

/** The running recording, as the recorder tells it. */
export function LivePage() {
  const { t } = useTranslation();
  const showToast = useToast();
  const recorder = useRecorderStore();
  // A file that is dropped here must not take the page's place, and end the recording.
  useFileArrival(undefined);
  const { conferenceAttachStatus: status } = recorder;
  usePolling(
    status === 'attached' || status === 'failed',
    attachmentPollMs,
    recorder.checkConferenceAttachment,
  );

  async function openWindow() {
    if (!(await openTranscriptWindow())) showToast(t('record.floatingWindowFailed'), 'error');
  }

  return (
    <LiveRecordingView
      recorder={{
        ...recorder,
        conference: conferenceLink(recorder),
        onOpenWindow: transcriptWindowBridge() ? () => void openWindow() : undefined,
      }}
    />
  );
}

function conferenceLink(recorder: ReturnType<typeof useRecorderStore.getState>): ConferenceLink | undefined {
  const { conferenceTarget: target, conferenceAttachStatus: status, conferenceAttachError: error } = recorder;
  if (!target) return undefined;
  return {
    name: target.conference_name,
    sessionTitle: target.session_title,
    publicPath: routes.conferenceSession(target.conference_slug, target.session_id),
    status,
    error,
    retry: recorder.retryConferenceAttachment,
  };
}
