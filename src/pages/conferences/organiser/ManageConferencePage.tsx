/*
 * Turns the slug in the address into the organiser's page for one conference. A hook supplies the
 * data, a problem and the operations, and the render picks between a refusal with links to one's
 * own conferences, a retry banner, the console and a skeleton. The banner and the console can
 * stand together, when there is a problem but also data to show.
 */
import { useTranslation } from 'react-i18next';
import { useParams } from 'react-router';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { ConferenceShell } from '../ConferenceFrame';
import { ConsoleSkeleton } from './ConsoleSkeleton';
import './organiser.css';
import { OrganiserConsole } from './OrganiserConsole';
import { FindOwnConferences } from './OwnConferenceLinks';
import { useManagedConference } from './useManagedConference';

export function ManageConferencePage() {
  const { slug = '' } = useParams();
  // The key mounts everything below anew when the slug changes, so state held for one conference,
  // such as an open dialog, isn't carried over to the next.
  return <ManagedConference key={slug} slug={slug} />;
}

function ManagedConference({ slug }: { slug: string }) {
  const { t } = useTranslation();
  // `problem` is either the string 'notOrganizer' or an object with a message. The string is
  // tested first, so that the other branch can read `problem.message`.
  const { managed, problem, refresh, operations } = useManagedConference(slug);
  return (
    <ConferenceShell kicker={t('conference.manage.kicker')}>
      {!managed && <h1 className="pv-sr-only">{t('conference.manage.kicker')}</h1>}
      {problem === 'notOrganizer' ? (
        <div className="pv-console">
          <ErrorBanner message={t('conference.manage.notOrganizer')} />
          <FindOwnConferences />
        </div>
      ) : (
        <div className="pv-console">
          {problem && (
            <ErrorBanner
              message={problem.message}
              retryLabel={t('common.retry')}
              onRetry={() => void refresh()}
            />
          )}
          {managed && <OrganiserConsole {...managed} operations={operations} onReload={refresh} />}
          {!managed && !problem && <ConsoleSkeleton />}
        </div>
      )}
    </ConferenceShell>
  );
}
