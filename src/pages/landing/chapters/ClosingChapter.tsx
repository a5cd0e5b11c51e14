import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { routes } from '../../../core/routes';
import { legalContactEmail } from '../legalMeta';
import { Chapter, ChapterTitle } from './Chapter';
import { Diagnostics } from './Diagnostics';
import { StartLink } from './StartLink';
import './closingChapter.css';

export function ClosingChapter() {
  const { t } = useTranslation();
  return (
    <Chapter id="closing" className="pv-promo-closing" pulse={1}>
      <div className="pv-promo-plate">
        <ChapterTitle of="closing" />
        <p className="pv-promo-lead pv-promo-enter">{t('info.closingBody')}</p>
      </div>
      <StartLink className="pv-promo-enter" />
      <footer>
        <p>{t('info.footerNote')}</p>
        <nav aria-label={t('legal.navLabel')}>
          <Link to={routes.privacy}>{t('legal.privacyTitle')}</Link>
          <Link to={routes.terms}>{t('legal.termsTitle')}</Link>
          {legalContactEmail && <a href={`mailto:${legalContactEmail}`}>{legalContactEmail}</a>}
        </nav>
        <Diagnostics />
      </footer>
    </Chapter>
  );
}
