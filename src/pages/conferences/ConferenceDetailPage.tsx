// The public home of a conference: what is on now, who speaks, and the schedule.
import { useEffect, useMemo } from 'react';
import { useLocation, useParams } from 'react-router';
import type { ConferenceWithSessionsRecord } from '../../api/records/conference';
import { useAuthStore } from '../../core/auth/authStore';
import { conferenceFocus, sessionCounts } from '../../core/conference/schedule';
import { uniqueSpeakers } from '../../core/conference/speakers';
import { userTimeZone } from '../../core/time/zones';
import { ErrorBanner } from '../../core/ui/ErrorBanner';
import { usePageTitle } from '../../core/ui/usePageTitle';
import { ConferenceNotFound, ConferenceShell, ConferenceSkeleton } from './ConferenceFrame';
import { ConferenceHeader } from './ConferenceHeader';
import { ConferenceNowBar } from './ConferenceNowBar';
import { scheduleHash, useConferenceView } from './conferenceView';
import { ScheduleSection } from './schedule/ScheduleSection';
import { SpeakerGrid } from './SpeakerGrid';
import { useConference, type RestOfSchedule } from './useConference';
import './conferencePage.css';

export function ConferenceDetailPage() {
  const { slug = '' } = useParams();
  // The key ties the content to its slug: going from one conference straight to another mounts it
  // anew, so no state of the former shows under the latter's address.
  return (
    <ConferenceShell wide>
      <ConferenceContent key={slug} slug={slug} />
    </ConferenceShell>
  );
}

function ConferenceContent({ slug }: { slug: string }) {
  const [state, rest] = useConference(slug);
  if (state.phase === 'loading') return <ConferenceSkeleton />;
  if (state.phase === 'notFound') return <ConferenceNotFound />;
  if (state.phase === 'failed') return <ErrorBanner message={state.error} />;
  // Mounted only once there is a record, so the effect that scrolls to the schedule first runs
  // when that section has been rendered.
  return <Conference slug={slug} {...state.loaded} now={state.now} rest={rest} />;
}

interface ConferenceProps extends ConferenceWithSessionsRecord {
  slug: string;
  now: Date;
  /**
   * Reaches the schedule only while `sessions_next_page_token` is set; otherwise the schedule gets
   * undefined in its place.
   */
  rest: RestOfSchedule;
}

function Conference({ slug, conference, sessions, sessions_next_page_token, now, rest }: ConferenceProps) {
  const authed = useAuthStore((store) => store.authed);
  const location = useLocation();
  const [view, changeView] = useConferenceView(slug);
  // These memos compare the session list by identity, so they hold as long as the same array is
  // passed in. The focus also depends on `now` and is worked out again whenever that changes.
  const counts = useMemo(() => sessionCounts(sessions), [sessions]);
  const speakers = useMemo(() => uniqueSpeakers(sessions), [sessions]);
  const focus = useMemo(() => conferenceFocus(sessions, now), [sessions, now]);
  // One zone for the header, the bar and the schedule, so that times on the page agree with each
  // other when the reader switches the clock.
  const timeZone = view.clock === 'conference' ? conference.time_zone : userTimeZone();

  usePageTitle(conference.name);
  // Again for each time that a link to the schedule is followed.
  useEffect(() => {
    // The effect depends on the whole location because the hash stays equal when the same link is
    // followed twice, while the location object is new. The returned function becomes the effect's
    // cleanup and calls off a scroll that is still due.
    if (location.hash === scheduleHash) return scrollToSchedule();
  }, [location]);

  return (
    <div className="pv-conf">
      <ConferenceHeader conference={conference} counts={counts} timeZone={timeZone} manageable={authed} />
      <ConferenceNowBar slug={slug} focus={focus} now={now} timeZone={timeZone} onBrowse={scrollToSchedule} />
      <SpeakerGrid speakers={speakers} />
      <ScheduleSection
        slug={slug}
        conference={conference}
        sessions={sessions}
        rest={sessions_next_page_token ? rest : undefined}
        now={now}
        timeZone={timeZone}
        view={view}
        onChangeView={changeView}
      />
    </div>
  );
}

/** Returns the function that calls it off. */
function scrollToSchedule(): () => void {
  // The element is looked up inside the frame, not before, and nothing happens if it isn't there.
  // `scheduleHash` is both the address's hash and, with its leading "#", the selector for the
  // element's id.
  const frame = requestAnimationFrame(() => {
    document.querySelector(scheduleHash)?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  });
  // Works only until the frame has run; a smooth scroll that has begun goes on.
  return () => cancelAnimationFrame(frame);
}
