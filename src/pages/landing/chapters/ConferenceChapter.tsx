import { useState, type CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { routes } from '../../../core/routes';
import type { PromoTheme } from '../promoTheme';
import { Chapter, ChapterTitle, enterAt } from './Chapter';
import './conferenceChapter.css';

/** How far the lines of the timeline beside the text reach, in pixels. */
const sessionLengths = [188, 132, 156, 96, 118];

export function ConferenceChapter({ theme }: { theme: PromoTheme }) {
  const { t } = useTranslation();
  return (
    <Chapter id="conference" className="pv-promo-conference" pulse={1}>
      <Hall key={theme} theme={theme} />
      <div className="pv-promo-glass pv-promo-conference__text">
        <ChapterTitle of="conference" />
        <p className="pv-promo-lead pv-promo-enter">{t('info.ch5Body')}</p>
        <Link to={routes.conferences} className="pv-promo-button pv-promo-enter" style={enterAt(0.35)}>
          {t('info.ch5Link')} →
        </Link>
      </div>
      <div className="pv-promo-timeline" aria-hidden="true">
        {sessionLengths.map((length, index) => (
          <span
            key={length}
            className="pv-promo-timeline__item pv-promo-enter"
            style={{ ...enterAt(0.2 + 0.08 * index), '--pv-session': `${length}px` } as CSSProperties}
          />
        ))}
      </div>
    </Chapter>
  );
}

function Hall({ theme }: { theme: PromoTheme }) {
  const [failed, setFailed] = useState(false);
  if (failed) return null;
  return (
    <img
      className="pv-promo-conference__hall"
      src={theme === 'dark' ? '/landing/hall.webp' : '/landing/hall-light.webp'}
      alt=""
      loading="lazy"
      decoding="async"
      onError={() => setFailed(true)}
    />
  );
}
