// A recording as it grows: sound, words and notes on one timeline, drifting past the present.
import { useTranslation } from 'react-i18next';
import { fraction } from '../../../core/util/numbers';
import { LiveTimer } from './LiveTimer';
import './captureMock.css';

/** Where on the strip they stand, in percent. What was said first has drifted furthest. */
const lines = [
  { text: 'info.mock.line1', at: 88 },
  { text: 'info.mock.line2', at: 54 },
  { text: 'info.mock.line3', at: 20 },
] as const;
const notes = [
  { kind: 'decision', at: 82 },
  { kind: 'action', at: 48 },
  { kind: 'risk', at: 14 },
] as const;

/** The bars of one length of the strip, as one path in a box of 720 by 120. */
const wave = Array.from({ length: 140 }, (_, index) => {
  const height = 56 * loudness(index / 140);
  return `M${((index + 0.5) * 720) / 140} ${(60 - height).toFixed(1)}v${(2 * height).toFixed(1)}`;
}).join('');

export function CaptureMock() {
  const { t } = useTranslation();
  return (
    <div className="pv-promo-capture">
      <div className="pv-promo-capture__head">
        <strong>{t('info.mock.captureTitle')}</strong>
        <span className="pv-promo-capture__state">
          <span className="pv-promo-live">{t('info.mock.liveLabel')}</span>
          <LiveTimer />
        </span>
      </div>
      <div className="pv-promo-capture__stage">
        <div className="pv-promo-capture__lanes">
          <span>{t('info.mock.laneAudio')}</span>
          <span>{t('info.mock.transcriptCol')}</span>
          <span>{t('info.mock.laneMinutes')}</span>
        </div>
        <div className="pv-promo-capture__track">
          <div className="pv-promo-capture__window">
            <div className="pv-promo-capture__strip">
              <Length />
              {/* The same again, so that the strip never ends. */}
              <Length isCopy />
            </div>
          </div>
          <span className="pv-promo-capture__now" />
        </div>
      </div>
      <p className="pv-promo-capture__foot">{t('info.mock.captureNote')}</p>
    </div>
  );
}

function Length({ isCopy = false }: { isCopy?: boolean }) {
  const { t } = useTranslation();
  return (
    <div className="pv-promo-capture__length" aria-hidden={isCopy || undefined}>
      <svg viewBox="0 0 720 120" preserveAspectRatio="none" aria-hidden="true">
        <path d={wave} />
      </svg>
      <div className="pv-promo-capture__row">
        {lines.map(({ text, at }) => (
          <span key={text} className="pv-promo-capture__line" style={{ left: `${at}%` }}>
            {t(text)}
          </span>
        ))}
      </div>
      <div className="pv-promo-capture__row">
        {notes.map(({ kind, at }) => (
          <span
            key={kind}
            className={`pv-promo-capture__note pv-promo-capture__note--${kind}`}
            style={{ left: `${at}%` }}
          >
            {t(`info.mock.${kind}`)}
          </span>
        ))}
      </div>
    </div>
  );
}

/** From 0 to 1: three people speak, each for a while, and sentences have their pauses. The strip's ends meet. */
function loudness(at: number): number {
  const speech = [0.2, 0.54, 0.88].map((middle) => {
    const away = Math.min(Math.abs(at - middle), 1 - Math.abs(at - middle));
    return Math.max(0, 1 - (away / 0.15) ** 2);
  });
  const syllable = fraction(Math.sin(12.9898 * at * 140 + 4.1414) * 43758.5453);
  return 0.04 + Math.max(...speech) * (0.26 + 0.68 * syllable);
}
