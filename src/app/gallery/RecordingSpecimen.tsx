import { LayoutGroup } from 'motion/react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import { SkinSlot } from '../../core/ui/SkinSlot';
import { Waveform } from '../../core/ui/Waveform';
import { RecordButton } from '../../pages/record/RecordButton';

const duration = 254;
/** As the recorder gives it. */
const spokenWord = [0.7, 0.9, 0.8, 0.5, 0.2, 0, 0, 0.3, 0.8, 1, 0.7, 0.4, 0.6, 0.5, 0.1, 0];

export function RecordingSpecimen() {
  const { t } = useTranslation();
  const [playing, setPlaying] = useState(false);
  const [position, setPosition] = useState(96);
  const progress = position / duration;
  return (
    <div className="gallery-columns">
      <div className="pv-card pv-row" style={{ gap: 56, padding: 40 }}>
        {(['idle', 'starting', 'recording'] as const).map((state) => (
          // Each is a button of its own, not one that moves.
          <LayoutGroup key={state} id={state}>
            <RecordButton state={state} onClick={() => {}} />
          </LayoutGroup>
        ))}
      </div>
      <div className="pv-card pv-stack">
        <div className="pv-row">
          <span className="pv-live-chip">{t('nav.record')}</span>
          <span className="pv-clock pv-h1">12:04</span>
        </div>
        <Waveform levels={spokenWord} />
        <Waveform />
      </div>
      <div className="pv-card">
        <div className="pv-player">
          <button
            type="button"
            className="pv-player__toggle"
            aria-label={t(playing ? 'detail.pauseRecording' : 'detail.playRecording')}
            onClick={() => setPlaying(!playing)}
          >
            <SkinSlot name="player.toggle" playing={playing} fallback={<PlaybackGlyph playing={playing} />} />
          </button>
          <div className="pv-player__track">
            <div className="pv-player__rail">
              <SkinSlot
                name="player.rail"
                progress={progress}
                fallback={<div className="pv-player__fill" style={{ width: `${progress * 100}%` }} />}
              />
              <input
                type="range"
                className="pv-player__seek"
                aria-label={t('detail.seekRecording')}
                max={duration}
                value={position}
                onChange={(event) => setPosition(Number(event.target.value))}
              />
            </div>
            <div className="pv-player__time">
              <span>1:36</span>
              <span>4:14</span>
            </div>
          </div>
        </div>
      </div>
    </div>
  );
}
