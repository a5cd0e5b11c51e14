import { useTranslation } from 'react-i18next';
import { TesseractMark } from '../../../core/ui/maker/TesseractMark';
import { CaptureMock } from '../demos/CaptureMock';
import { Chapter, ChapterTitle, enterAt } from './Chapter';
import { StartLink } from './StartLink';
import './heroChapter.css';

export function HeroChapter() {
  const { t } = useTranslation();
  return (
    <Chapter id="hero" className="pv-promo-hero" pulse={1}>
      <p className="pv-promo-maker pv-promo-enter">
        <TesseractMark />
        <span>
          {t('info.company')}
          {t('info.company') !== 'Orvanta' && <span aria-hidden="true">ORVANTA</span>}
        </span>
      </p>
      <div>
        <ChapterTitle of="hero" />
        <p className="pv-promo-lead pv-promo-enter" style={enterAt(0.7)}>
          {t('info.heroLead')}
        </p>
        <StartLink className="pv-promo-enter" style={enterAt(0.85)} />
      </div>
      <div className="pv-promo-glass pv-promo-enter" style={enterAt(0.95)}>
        <CaptureMock />
      </div>
    </Chapter>
  );
}
