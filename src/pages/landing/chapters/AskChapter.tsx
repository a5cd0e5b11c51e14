import { useTranslation } from 'react-i18next';
import { AskDemo } from '../demos/AskDemo';
import { Chapter, ChapterTitle, enterAt } from './Chapter';

export function AskChapter() {
  const { t } = useTranslation();
  return (
    <Chapter id="ask">
      <ChapterTitle of="ask" />
      <p className="pv-promo-lead pv-promo-enter">{t('info.ch4Body')}</p>
      <div className="pv-promo-enter" style={enterAt(0.35)}>
        <AskDemo />
      </div>
    </Chapter>
  );
}
