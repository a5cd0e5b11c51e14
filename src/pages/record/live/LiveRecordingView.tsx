// What the record page shows while a recording runs: the clock, the words and the notes.
import { useTranslation } from 'react-i18next';
import { formatClock } from '../../../core/time/format';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Waveform } from '../../../core/ui/Waveform';
import { LiveSummaryPane } from '../../../minutes/live/LiveSummaryPane';
import { LiveTranscriptPane } from '../../../minutes/live/LiveTranscriptPane';
import { useLiveTranscript } from '../../../minutes/live/useLiveTranscript';
import type { LiveView } from '../../../recording/live/channel';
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
  error: string | null;
  /** The conference session that listens. */
  conference?: ConferenceLink;
  stopRecording: () => void;
  /** Where the desktop shell has a floating window for the transcript. */
  onOpenWindow?: () => void;
}

export function LiveRecordingView({ recorder }: { recorder: LiveRecording }) {
  const { recording, segments, partialSegment } = recorder;
  const { scroller, follow, jumpToSegment } = useLiveTranscript(segments.length === 0 && !partialSegment);

  return (
    <div className="pv-live-view">
      <LiveBar recorder={recorder} />
      {recorder.conference && <ConferenceBox conference={recorder.conference} />}
      {recorder.error && <ErrorBanner message={recorder.error} />}
      <div className="pv-live-panes">
        <LiveTranscriptPane
          segments={segments}
          partialSegment={partialSegment}
          live={recording}
          scrollRef={scroller}
          follow={follow}
          audioDropped={recorder.transcribeAudioDropped}
        />
        <LiveSummaryPane summary={recorder.liveSummary} live={recording} onJumpToSegment={jumpToSegment} />
      </div>
    </div>
  );
}

function LiveBar({ recorder }: { recorder: LiveRecording }) {
  const { t } = useTranslation();
  const { recording, stopping, elapsed } = recorder;
  const isLive = recording && !stopping;
  const isHeard = recorder.transcribeStatus !== 'reconnecting' && recorder.transcribeStatus !== 'degraded';
  return (
    <header className={`pv-card pv-live-bar ${isLive ? 'is-live' : ''}`}>
      <p className="pv-live-bar__clock pv-clock">{formatClock(elapsed)}</p>
      <p className="pv-live-bar__hint">
        {t(stopping ? 'record.stoppingRecording' : isHeard ? 'record.recordingLive' : 'record.recordingKept')}
      </p>
      <Waveform active={isLive} className="pv-live-bar__wave" />
      <div className="pv-live-bar__foot">
        <TranscribeStatusChip
          status={recorder.transcribeStatus}
          retrying={recorder.transcribeDegradedRetrying}
        />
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
