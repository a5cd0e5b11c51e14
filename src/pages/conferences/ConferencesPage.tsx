// "/meetings" lists the conferences: the reader's own, those that go on or come next, and those whose minutes remain. Where
// there is only one, it leads there.
import { useTranslation } from 'react-i18next';
import { Link, Navigate } from 'react-router';
import type { ConferenceRecord } from '../../api/records/conference';
import { useAuthStore } from '../../core/auth/authStore';
import { conferenceDateRange } from '../../core/conference/schedule';
import { api } from '../../core/http/api';
import { routes } from '../../core/routes';
import { EmptyState } from '../../core/ui/EmptyState';
import { ErrorBanner } from '../../core/ui/ErrorBanner';
import { useLoad } from '../../core/ui/useLoad';
import { usePolling } from '../../core/ui/usePolling';
import { fetchAllPages } from '../../core/util/allPages';
import { ConferenceShell, ConferenceSkeleton } from './ConferenceFrame';
import { useConferenceLink } from './conferenceLinks';
import './conferenceList.css';
import { OwnConferences } from './organiser/OwnConferenceLinks';
import { loadOwnConferences } from './organiser/ownConferences';

/**
 * The pause between attempts while the last load has failed.
 */
const retryMs = 5000;
const pageSize = 100;
/** "Last day" may mean its first minute. */
const lastDayMs = 24 * 60 * 60_000;

/**
 * Both lists come from one load. A conference can be in both, which is why the page compares them
 * by slug.
 */
interface Conferences {
  published: ConferenceRecord[];
  own: ConferenceRecord[];
}

/**
 * The decisions run in a fixed order: redirect to the single conference, then the skeleton while
 * there is neither value nor error, then the list or the error.
 */
export function ConferencesPage() {
  const { t } = useTranslation();
  const link = useConferenceLink();
  const authed = useAuthStore((store) => store.authed);
  // The key holds the sign-in state, so what was loaded signed out isn't taken for the list of
  // someone signed in.
  const { value, error, reload } = useLoad(`conferences ${authed}`, () => loadConferences(authed));
  usePolling(error !== null, retryMs, async () => reload());

  // Until the load is done the list counts as empty, so first is undefined and the redirect below
  // can't fire early.
  const [first, ...others] = value?.published ?? [];
  // The reader's own conferences must be no other than this one: an own draft under a second slug
  // keeps the list on screen, as a redirect would hide it. With no own conferences, every() is
  // true and the redirect goes ahead.
  const isOnlyOne = others.length === 0 && value?.own.every(({ slug }) => slug === first?.slug);
  // The history entry is replaced; otherwise the back button would land here and be sent forward
  // again.
  if (first && isOnlyOne) return <Navigate {...link(routes.conference(first.slug))} replace />;
  if (!value && !error)
    return (
      <ConferenceShell wide>
        <ConferenceSkeleton />
      </ConferenceShell>
    );
  return (
    <ConferenceShell kicker={t('conference.kicker')}>
      {value ? <ConferenceList {...value} /> : <ErrorBanner message={error} />}
    </ConferenceShell>
  );
}

async function loadConferences(authed: boolean): Promise<Conferences> {
  // Both requests run side by side, and if one fails the whole load fails, so a list with one half
  // missing isn't shown. Signed out, the own list is empty without a request.
  const [{ items }, own] = await Promise.all([
    fetchAllPages((page_token) => api.listConferences({ limit: pageSize, page_token }), Infinity),
    authed ? loadOwnConferences() : [],
  ]);
  return { published: items, own };
}

function ConferenceList({ published, own }: Conferences) {
  const { t } = useTranslation();
  // With nothing published, the reader's own conferences are still offered, as the action of the
  // empty state.
  if (published.length === 0)
    return <EmptyState title={t('conference.empty')} action={<OwnConferences conferences={own} />} />;

  // The same objects are looked up again with includes() for the current section, so a published
  // conference lands in exactly one of the two, in the order it was loaded.
  const past = published.filter(isPast);
  return (
    <div className="pv-conf-list">
      <header>
        <h1 className="pv-h1">{t('conference.listTitle')}</h1>
        <p className="pv-muted">{t('conference.listHint')}</p>
      </header>
      <OwnConferences conferences={own} />
      <Section
        title={t('conference.sectionCurrent')}
        conferences={published.filter((conference) => !past.includes(conference))}
      />
      <Section
        title={t('conference.sectionPast')}
        hint={t('conference.sectionPastHint')}
        conferences={past}
      />
    </div>
  );
}

function isPast({ starts_on, ends_on = starts_on }: ConferenceRecord): boolean {
  // An end read as 10 May 00:00 UTC is past once 11 May 00:00 UTC has gone by. A date that can't
  // be parsed gives NaN, which compares as false, so that conference stays among the current ones.
  return Date.parse(ends_on ?? '') + lastDayMs < Date.now();
}

interface SectionProps {
  title: string;
  hint?: string;
  conferences: ConferenceRecord[];
}

function Section({ title, hint, conferences }: SectionProps) {
  const link = useConferenceLink();
  // An empty section disappears with its heading and hint, so callers needn't check first.
  if (conferences.length === 0) return null;
  return (
    <section className="pv-conf-list__section" aria-label={title}>
      <h2 className="pv-h2">{title}</h2>
      {hint && <p className="pv-muted">{hint}</p>}
      <ul>
        {conferences.map((conference) => (
          <li key={conference.conference_id}>
            <Link {...link(routes.conference(conference.slug))} className="pv-card pv-conf-list__conference">
              <strong>{conference.name}</strong>
              <span className="pv-muted">
                {[conferenceDateRange(conference, conference.time_zone), conference.location]
                  .filter(Boolean)
                  .join(' · ')}
              </span>
            </Link>
          </li>
        ))}
      </ul>
    </section>
  );
}
