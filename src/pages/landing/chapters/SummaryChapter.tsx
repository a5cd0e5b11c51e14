import { useTranslation } from 'react-i18next';
import { SummaryDemo } from '../demos/SummaryDemo';
import { Chapter, ChapterTitle, enterAt } from './Chapter';

export function SummaryChapter() {
  const { t } = useTranslation();
  return (
    <Chapter id="summary" className="pv-promo-sticky">
      <div className="pv-promo-stage">
        <div className="pv-promo-plate">
          <ChapterTitle of="summary" />
          <p className="pv-promo-lead pv-promo-enter">{t('info.ch3Body')}</p>
        </div>
        <div className="pv-promo-glass pv-promo-enter" style={enterAt(0.35)}>
          <SummaryDemo />
        </div>
      </div>
    </Chapter>
  );
}
