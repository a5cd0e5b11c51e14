// The way to one's own conferences. A draft is on no public page, and whoever was made its organiser was given no address.
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ConferenceRecord } from '../../../api/records/conference';
import { routes } from '../../../core/routes';
import { useLoad } from '../../../core/ui/useLoad';
import { useConferenceLink } from '../conferenceLinks';
import { loadOwnConferences } from './ownConferences';
import './ownConferences.css';

/** For pages that have not read them. */
export function FindOwnConferences() {
  const { value } = useLoad('', loadOwnConferences);
  return value && <OwnConferences conferences={value} />;
}

/** Nothing for those who organise none. */
export function OwnConferences({ conferences }: { conferences: ConferenceRecord[] }) {
  const { t } = useTranslation();
  const link = useConferenceLink();
  if (conferences.length === 0) return null;
  return (
    <nav className="pv-own-conferences" aria-label={t('conference.organizerTitle')}>
      <h2 className="pv-kicker">{t('conference.organizerTitle')}</h2>
      <ul>
        {conferences.map(({ conference_id, slug, name, status }) => (
          <li key={conference_id}>
            <Link {...link(routes.conferenceManage(slug))} className="pv-text-action">
              {name}
            </Link>
            {status === 'draft' && (
              <span className="pv-badge pv-badge--draft">{t('conference.manage.statusDraft')}</span>
            )}
          </li>
        ))}
      </ul>
    </nav>
  );
}
