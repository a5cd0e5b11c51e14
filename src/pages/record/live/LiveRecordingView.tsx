// What the record page shows while a recording runs: the clock, the words and the notes.
import { Mic } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { i18n } from '../../../core/language/i18n';
import { formatClock } from '../../../core/time/format';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Waveform } from '../../../core/ui/Waveform';
import { LiveSummaryPane } from '../../../minutes/live/LiveSummaryPane';
import { LiveTranscriptPane } from '../../../minutes/live/LiveTranscriptPane';
import { useLiveTranscript } from '../../../minutes/live/useLiveTranscript';
import type { Silence } from '../../../recording/audio/ear';
import type { LiveView } from '../../../recording/live/channel';
import { silenceText, useSoundLevels } from '../../../recording/recorder/recorderStore';
import { RecordButton } from '../RecordButton';
import { ConferenceBox, type ConferenceLink } from './ConferenceBox';
import { TranscribeStatusChip } from './TranscribeStatusChip';
import './liveView.css';

/** What the view reads of the recorder. */
export interface LiveRecording extends Omit<LiveView, 'transcribeReconnecting'> {
  recording: boolean;
  stopping: boolean;
  /** Whole seconds. */
  elapsed: number;
  /** In use, as the system calls it; may be empty. */
  microphone: string;
  silence: Silence | null;
  error: string | null;
  /** The conference session that listens. */
  conference?: ConferenceLink;
  stopRecording: () => void;
  /** Where the desktop shell has a floating window for the transcript. */
  onOpenWindow?: () => void;
}

export function LiveRecordingView({ recorder }: { recorder: LiveRecording }) {
  const { t } = useTranslation();
  const { recording, segments, partialSegment, silence } = recorder;
  // Words and notes come after the stop.
  const isUnheard = recorder.transcribeStatus === 'degraded' && !recorder.transcribeDegradedRetrying;
  const { scroller, follow, jumpToSegment } = useLiveTranscript(segments.length === 0 && !partialSegment);

  return (
    <div className="pv-live-view">
      <LiveBar recorder={recorder} />
      {recorder.conference && <ConferenceBox conference={recorder.conference} />}
      {recorder.error && <ErrorBanner message={recorder.error} />}
      {silence?.from === 'microphone' && <ErrorBanner message={silenceText(silence)} />}
      <div className="pv-live-panes">
        <LiveTranscriptPane
          segments={segments}
          partialSegment={partialSegment}
          live={recording && !isUnheard}
          scrollRef={scroller}
          follow={follow}
          audioDropped={recorder.transcribeAudioDropped}
          pendingLabel={isUnheard ? t('record.statusDegraded') : undefined}
        />
        <LiveSummaryPane
          summary={recorder.liveSummary}
          live={recording && !isUnheard}
          pendingLabel={isUnheard ? t('moment.preview.recording') : undefined}
          onJumpToSegment={jumpToSegment}
        />
      </div>
    </div>
  );
}

function LiveBar({ recorder }: { recorder: LiveRecording }) {
  const { t } = useTranslation();
  const { recording, stopping, elapsed } = recorder;
  const isLive = recording && !stopping;
  return (
    <header className={`pv-card pv-live-bar ${isLive ? 'is-live' : ''}`}>
      <p className="pv-live-bar__clock pv-clock">{formatClock(elapsed)}</p>
      <p className="pv-live-bar__hint">{hintOf(recorder)}</p>
      <SoundWave isLive={isLive} />
      <div className="pv-live-bar__foot">
        <TranscribeStatusChip
          status={recorder.transcribeStatus}
          retrying={recorder.transcribeDegradedRetrying}
        />
        {recorder.microphone && (
          <span className="pv-live-bar__microphone" title={recorder.microphone}>
            <Mic size={12} aria-hidden="true" />
            <span className="pv-sr-only">{t('record.guide.microphoneTitle')}</span>
            <span className="pv-truncate">{recorder.microphone}</span>
          </span>
        )}
        {isLive && recorder.onOpenWindow && (
          <button type="button" className="pv-text-action" onClick={recorder.onOpenWindow}>
            {t('record.floatingWindow')}
          </button>
        )}
      </div>
      <RecordButton state="recording" disabled={!isLive} onClick={recorder.stopRecording} />
    </header>
  );
}

function hintOf({ stopping, silence, error, transcribeStatus }: LiveRecording): string {
  if (stopping) return i18n.t('record.stoppingRecording');
  // Nothing is wrong with that, as in a call that hasn't begun.
  if (silence?.from === 'computer') return silenceText(silence);
  const isHeard = transcribeStatus !== 'reconnecting' && transcribeStatus !== 'degraded';
  // What is wrong stands below, and may be the transcription or the disk.
  if (silence || (error && !isHeard)) return i18n.t('moment.status.recording');
  return i18n.t(isHeard ? 'record.recordingLive' : 'record.recordingKept');
}

/** Drawn several times a second, without the rest of the page. */
function SoundWave({ isLive }: { isLive: boolean }) {
  const levels = useSoundLevels();
  return <Waveform levels={isLive ? levels : undefined} className="pv-live-bar__wave" />;
}
