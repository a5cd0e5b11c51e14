// "/meetings" leads to the conference that goes on or comes next.
import { useTranslation } from 'react-i18next';
import { Navigate } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { api } from '../../core/http/api';
import { routes } from '../../core/routes';
import { EmptyState } from '../../core/ui/EmptyState';
import { ErrorBanner } from '../../core/ui/ErrorBanner';
import { useLoad } from '../../core/ui/useLoad';
import { ConferenceShell, ConferenceSkeleton } from './ConferenceFrame';
import { useConferenceLink } from './conferenceLinks';
import { FindOwnConferences } from './organiser/OwnConferenceLinks';
import { usePolling } from '../../core/ui/usePolling';

const retryMs = 5000;

export function ConferencesPage() {
  const { t } = useTranslation();
  const link = useConferenceLink();
  const authed = useAuthStore((store) => store.authed);
  const { value, error, reload } = useLoad('conferences', () => api.listConferences({ limit: 1 }));
  usePolling(error !== null, retryMs, async () => reload());

  const conference = value?.items[0];
  if (conference) return <Navigate {...link(routes.conference(conference.slug))} replace />;
  if (!value && !error)
    return (
      <ConferenceShell wide>
        <ConferenceSkeleton />
      </ConferenceShell>
    );
  return (
    <ConferenceShell kicker={t('conference.kicker')}>
      {error ? (
        <ErrorBanner message={error} />
      ) : (
        <EmptyState title={t('conference.empty')} action={authed && <FindOwnConferences />} />
      )}
    </ConferenceShell>
  );
}
