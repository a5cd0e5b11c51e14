// One session for everybody who has its address: its words and notes while it is given, its minutes afterwards.
import { useEffect, useState, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useParams } from 'react-router';
import type { ConferenceWithSessionsRecord } from '../../../api/records/conference';
import { parseSessionIdParam } from '../../../core/conference/editing';
import { isNotFoundError } from '../../../core/errors/apiError';
import { api } from '../../../core/http/api';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Skeleton } from '../../../core/ui/Skeleton';
import { useLoad } from '../../../core/ui/useLoad';
import { usePageTitle } from '../../../core/ui/usePageTitle';
import { ConferenceNotFound, ConferenceShell } from '../ConferenceFrame';
import { chosenClock } from '../conferenceView';
import { sessionPhase } from '../SessionMeta';
import { usePolling } from '../usePolling';
import { areMinutesPending, FinishedSession } from './FinishedSession';
import { LiveSession } from './LiveSession';
import { SessionHead } from './SessionHead';
import { SessionNeighbourNav } from './SessionNeighbourNav';
import { useLiveSession } from './useLiveSession';
import { useSessionDetail } from './useSessionDetail';
import './session.css';

const pollMs = 3000;
/** For hundreds of phones in a hall, and something that seldom happens. */
const renewalPollMs = 30_000;

export function ConferenceSessionPage() {
  const { slug = '', sessionId = '' } = useParams();
  const id = parseSessionIdParam(sessionId);
  const { value: conference, error, reload } = useLoad(slug, () => getPublishedConference(slug));
  usePolling(error !== null, pollMs, async () => reload());
  return (
    <ConferenceShell kicker={conference?.conference.name} wide>
      {id.kind === 'existing' ? (
        // Nothing of one session may show in the next.
        <Session key={`${slug}/${id.sessionId}`} slug={slug} sessionId={id.sessionId}>
          <SessionNeighbourNav slug={slug} sessions={conference?.sessions ?? []} sessionId={id.sessionId} />
        </Session>
      ) : (
        <ConferenceNotFound />
      )}
    </ConferenceShell>
  );
}

/** For its name, and the sessions before and after this one. Asking again brings back no conference that is not there. */
async function getPublishedConference(slug: string): Promise<ConferenceWithSessionsRecord | null> {
  try {
    return await api.getConference(slug);
  } catch (failure) {
    if (isNotFoundError(failure)) return null;
    throw failure;
  }
}

interface SessionProps {
  slug: string;
  sessionId: number;
  /** Stands below the session, once there is one. */
  children: ReactNode;
}

function Session({ slug, sessionId, children }: SessionProps) {
  const { state, read } = useSessionDetail(slug, sessionId);
  const [hasEnded, setEnded] = useState(false);
  const detail = state.phase === 'loaded' ? state.detail : undefined;
  // The next recording of the session is to be followed, too.
  if (hasEnded && detail?.session.live === false) setEnded(false);
  // The end is known here before the service has put everything away.
  const isLive = detail?.session.live === true && !hasEnded;
  const live = useLiveSession({
    slug,
    sessionId,
    isLive,
    onEnd() {
      setEnded(true);
      void read();
    },
  });
  useEffect(() => {
    // Perhaps it has ended meanwhile, or was withdrawn.
    if (live.trouble) void read();
  }, [live.trouble, read]);
  const isComplete = detail?.summary_document != null && !areMinutesPending(detail);
  usePolling(state.phase === 'failed' || (detail !== undefined && !isLive && !isComplete), pollMs, read);
  // After a mishap the talk goes on in a new recording, and the hall is still there.
  usePolling(!isLive && isComplete, renewalPollMs, async () => {
    if (sessionPhase(detail!.session) === 'ongoing') await read();
  });

  usePageTitle(detail?.session.title);

  switch (state.phase) {
    case 'loading':
      return <SessionSkeleton />;
    case 'notFound':
      return <ConferenceNotFound />;
    case 'failed':
      return <ErrorBanner message={state.error} />;
    case 'loaded':
      return (
        <article className="pv-session">
          <SessionHead detail={state.detail} isLive={isLive} clock={chosenClock(slug)} />
          {live.trouble && isLive && <ErrorBanner message={live.trouble} onRetry={live.reconnect} />}
          {isLive ? <LiveSession state={live.state} /> : <FinishedSession detail={state.detail} />}
          {children}
        </article>
      );
  }
}

function SessionSkeleton() {
  const { t } = useTranslation();
  return (
    <div className="pv-session" role="status" aria-label={t('common.loading')}>
      <Skeleton className="pv-session-skeleton__head" />
      <Skeleton className="pv-session-skeleton__content" />
    </div>
  );
}
