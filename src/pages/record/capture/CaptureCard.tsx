// The middle of the page: one button, or what is written or picked in its place.
import { useTranslation } from 'react-i18next';
import { SkinSlot, useHasSkinSlot } from '../../../core/ui/SkinSlot';
import { Waveform } from '../../../core/ui/Waveform';
import type { RecordingSource } from '../../../recording/audio/sources';
import { SpokenLanguages } from '../../../recording/dictation/SpokenLanguages';
import { RecordButton } from '../RecordButton';
import type { CaptureMode } from './captureModes';
import { CaptureModeTabs } from './CaptureModeTabs';
import { ComposePanel, type ComposeActions } from './ComposePanel';
import { useFileArrival } from './useFileArrival';
import './capture.css';

export interface CaptureCardProps {
  mode: CaptureMode;
  onMode: (mode: CaptureMode) => void;
  starting: boolean;
  /** Where the recording will go isn't known yet: a press would be lost. */
  waiting?: boolean;
  /** A conference session takes sound only. */
  audioOnly: boolean;
  source: RecordingSource;
  onSource: (source: RecordingSource) => void;
  onRecord: () => void;
  canCaptureSystemAudio: boolean;
  compose: ComposeActions;
}

export function CaptureCard(props: CaptureCardProps) {
  const { mode, starting, waiting = false, audioOnly, onRecord, compose } = props;
  const { t } = useTranslation();
  const hasCompanion = useHasSkinSlot('record.idle.companion');
  const isAudio = mode === 'audio';
  const isFileOver = useFileArrival(starting || compose.busy || audioOnly ? undefined : compose.onFile, {
    takesPasted: mode === 'image' || mode === 'file',
  });
  const state = starting ? 'starting' : 'idle';
  return (
    <div className={`pv-card pv-capture ${isFileOver ? 'is-drop-target' : ''}`}>
      <div className={`pv-capture__stage ${hasCompanion && isAudio ? 'has-companion' : ''}`}>
        {isAudio ? (
          <div className="pv-capture__audio">
            <p className="pv-capture__prompt" role="status">
              {t(starting ? 'record.micPreparing' : 'record.tapToRecord')}
            </p>
            <SpokenLanguages className="pv-capture__languages" />
            <div className="pv-capture__button">
              <RecordButton state={state} disabled={starting || waiting} onClick={onRecord} />
            </div>
            <Waveform />
          </div>
        ) : (
          // Another mode begins with empty fields.
          <ComposePanel key={mode} mode={mode} {...compose} />
        )}
        {isAudio && <SkinSlot name="record.idle.companion" state={state} />}
      </div>
      <CaptureModeTabs {...props} disabled={starting} />
    </div>
  );
}
