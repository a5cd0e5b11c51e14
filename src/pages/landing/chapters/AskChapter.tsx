import { useTranslation } from 'react-i18next';
import { AskDemo } from '../demos/AskDemo';
import { Chapter, ChapterTitle, enterAt } from './Chapter';

export function AskChapter() {
  const { t } = useTranslation();
  return (
    <Chapter id="ask" className="pv-promo-sticky">
      <div className="pv-promo-stage pv-ask-stage">
        <div className="pv-promo-plate">
          <ChapterTitle of="ask" />
          <p className="pv-promo-lead pv-promo-enter">{t('info.ch4Body')}</p>
        </div>
        <div className="pv-promo-glass pv-promo-enter" style={enterAt(0.35)}>
          <AskDemo />
        </div>
      </div>
    </Chapter>
  );
}
