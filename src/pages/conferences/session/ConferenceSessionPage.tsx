// One session for everybody who has its address: its words and notes while it is given, its minutes afterwards.
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useParams } from 'react-router';
import type { ConferenceWithSessionsRecord } from '../../../api/records/conference';
import { parseSessionIdParam } from '../../../core/conference/editing';
import { sessionPhase } from '../../../core/conference/schedule';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Skeleton } from '../../../core/ui/Skeleton';
import { useLoad, type Loaded } from '../../../core/ui/useLoad';
import { usePageTab } from '../../../core/ui/usePageTab';
import { usePageTitle } from '../../../core/ui/usePageTitle';
import type { MinutesTab } from '../../../minutes/MinutesTabs';
import { ConferenceNotFound, ConferenceShell, SessionNotFound } from '../ConferenceFrame';
import { chosenTimeZone } from '../conferenceView';
import { loadConference } from '../loadConference';
import { usePolling } from '../../../core/ui/usePolling';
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
/** Past its planned end, a talk may still go on. */
const overrunMs = 60 * 60_000;

export function ConferenceSessionPage() {
  const { slug = '', sessionId = '' } = useParams();
  const id = parseSessionIdParam(sessionId);
  // For its name, and the sessions before and after this one.
  const schedule = useLoad(slug, () => loadConference(slug, true));
  return (
    <ConferenceShell kicker={schedule.value?.conference.name} wide>
      {id.kind === 'existing' ? (
        // Nothing of one session may show in the next.
        <Session key={`${slug}/${id.sessionId}`} slug={slug} sessionId={id.sessionId} schedule={schedule} />
      ) : (
        <NotFound slug={slug} schedule={schedule} />
      )}
    </ConferenceShell>
  );
}

interface NotFoundProps {
  slug: string;
  schedule: Loaded<ConferenceWithSessionsRecord>;
}

function NotFound({ slug, schedule }: NotFoundProps) {
  if (schedule.error) return <ConferenceNotFound />;
  return schedule.value ? <SessionNotFound slug={slug} /> : <SessionSkeleton />;
}

interface SessionProps extends NotFoundProps {
  sessionId: number;
}

function Session({ slug, sessionId, schedule }: SessionProps) {
  const { state, read } = useSessionDetail(slug, sessionId);
  const [tab, setTab] = usePageTab<MinutesTab>('summary');
  const detail = state.phase === 'loaded' ? state.detail : undefined;
  /** The version of the session whose recording has ended: that is known here before the service has put everything away. */
  const [endedVersion, setEndedVersion] = useState<string>();
  // The next recording of the session is to be followed, too, also by whoever didn't see a moment without one.
  const isOtherRecording = detail && (!detail.session.live || detail.session.etag !== endedVersion);
  if (endedVersion !== undefined && isOtherRecording) setEndedVersion(undefined);
  const isLive = detail?.session.live === true && endedVersion === undefined;
  const live = useLiveSession({
    slug,
    sessionId,
    recording: isLive ? detail.session.etag : undefined,
    onReturn: () => void read(),
    onEnd() {
      setEndedVersion(detail?.session.etag);
      setTab('summary');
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
    const { session } = detail!;
    const isOver = sessionPhase(session, new Date(Date.now() - overrunMs)) === 'ended';
    if (sessionPhase(session) !== 'upcoming' && !isOver) await read();
  });
  // An organiser who has withdrawn it by mistake publishes it again.
  usePolling(state.phase === 'notFound', renewalPollMs, read);
  // While a session is live, the schedule tells whether it has moved to another room.
  usePolling(isLive || schedule.error !== null, renewalPollMs, schedule.reload);
  const sessions = schedule.value?.sessions ?? [];
  // A schedule from before the talk may be older than what is known of the session.
  const scheduled = isLive && sessions.find(({ session_id, live }) => live && session_id === sessionId);

  usePageTitle(detail?.session.title);
  const timeZone = chosenTimeZone(slug, detail?.conference);

  switch (state.phase) {
    case 'loading':
      return <SessionSkeleton />;
    case 'notFound':
      return <NotFound slug={slug} schedule={schedule} />;
    case 'failed':
      return <ErrorBanner message={state.error} />;
    case 'loaded':
      return (
        <article className="pv-session">
          <SessionHead
            detail={scheduled ? { ...state.detail, session: scheduled } : state.detail}
            isLive={isLive}
            timeZone={timeZone}
          />
          {live.trouble && isLive && <ErrorBanner message={live.trouble} onRetry={live.reconnect} />}
          {isLive ? (
            <LiveSession state={live.state} isBroken={live.isBroken} />
          ) : (
            <FinishedSession detail={state.detail} timeZone={timeZone} tab={tab} onTabChange={setTab} />
          )}
          <SessionNeighbourNav slug={slug} sessions={sessions} sessionId={sessionId} timeZone={timeZone} />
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
