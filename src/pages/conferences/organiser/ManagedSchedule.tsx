/*
 * Lists the sessions of a conference by day, with a filter, buttons that jump to a day and a
 * button that publishes a day's drafts together. The filter and the grouping are worked out on
 * each render from `sessions` and `now`, and the chosen filter is the only state set here. What is
 * done to a session goes up through callbacks, and `busy` comes back down to disable the buttons.
 * When an editor was left just now, an effect brings its row into view.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import { groupSessionsByDay, type ScheduleDay } from '../../../core/conference/schedule';
import { formatDayHeading } from '../../../core/time/format';
import { zonedWallClock } from '../../../core/time/zones';
import { Button } from '../../../core/ui/Button';
import { SegmentedTabs } from '../../../core/ui/SegmentedTabs';
import { conferenceTimeZone } from './conferenceForm';
import { ManagedSessionRow, type SessionActions } from './ManagedSessionRow';
import { sessionRowId } from './sessionRows';
import { sessionFilters, type SessionFilter } from './sessionStanding';
import { useEditedSession } from './useConsoleReturn';

interface ManagedScheduleProps {
  conference: ConferenceRecord;
  sessions: ConferenceSessionRecord[];
  now: Date;
  /**
   * Key of the operation under way, undefined when there is none. For a session it reads
   * `<session_id>:<action>`: having any value disables the buttons, and the exact text tells which
   * one spins.
   */
  busy: string | undefined;
  actions: SessionActions;
  onPublishAll: (drafts: ConferenceSessionRecord[]) => unknown;
}

export function ManagedSchedule(props: ManagedScheduleProps) {
  const { conference, sessions, now, busy, actions, onPublishAll } = props;
  const { t } = useTranslation();
  // What was asked for, not what is shown. If the only draft is published while 'draft' is chosen,
  // 0 sessions match and `filter` becomes 'all', but this state stays and takes hold again once
  // there is another draft.
  const [chosen, setFilter] = useState<SessionFilter>('all');
  const edited = useEditedSession();
  // The counts on the tabs and the list below go through the same predicates, so the number on a
  // tab is the number of rows behind it.
  const matching = (filter: SessionFilter) =>
    sessions.filter((session) => sessionFilters[filter](session, now));
  const [drafts, withoutMinutes] = [matching('draft').length, matching('no-minutes').length];
  // The last one was just published or given its minutes.
  const filter = matching(chosen).length > 0 ? chosen : 'all';

  // One zone serves the grouping, the headings and the "now" they are compared with. With
  // different ones, a session late in the evening could stand under the wrong day.
  const timeZone = conferenceTimeZone(conference);
  const days = groupSessionsByDay(matching(filter), timeZone);
  const heading = (day: ScheduleDay) => formatDayHeading(day.date, zonedWallClock(now, timeZone));

  // In the list that this tab saw last, a new session is missing, and one that was moved stands in its old place.
  const place = sessions.find(({ session_id }) => session_id === edited)?.starts_at;
  // Depends on the start time as well as on the id: nothing happens while the session is missing
  // from the list, and a fresh list that moves it scrolls once more. A reload with the same start
  // leaves the page where it is.
  useEffect(() => {
    if (edited && place) goTo(sessionRowId(edited), { block: 'center', behavior: 'instant' });
  }, [edited, place]);

  // The tabs go away when no session is a draft or lacks minutes, and the day buttons when there
  // is just one day. A day takes its key and id from its first session, so the grouping must not
  // yield an empty day.
  return (
    <>
      {drafts + withoutMinutes > 0 && (
        <SegmentedTabs
          className="pv-console__filter"
          ariaLabel={t('conference.manage.sessions')}
          value={filter}
          onChange={setFilter}
          tabs={[
            {
              value: 'all',
              label: t('conference.sessionCount', { n: sessions.length, count: sessions.length }),
            },
            { value: 'draft', label: withCount(t('conference.badge.draft'), drafts), disabled: !drafts },
            {
              value: 'no-minutes',
              label: withCount(t('conference.badge.noMinutes'), withoutMinutes),
              disabled: !withoutMinutes,
            },
          ]}
        />
      )}
      {days.length > 1 && (
        <nav className="pv-console__days" aria-label={t('conference.scheduleTitle')}>
          {days.map((day) => (
            <button
              key={day.sessions[0]!.session_id}
              type="button"
              className="pv-chip"
              onClick={() => goTo(dayId(day))}
            >
              {heading(day)}
            </button>
          ))}
        </nav>
      )}
      {days.map((day) => (
        <section
          key={day.sessions[0]!.session_id}
          id={dayId(day)}
          className="pv-managed-day"
          tabIndex={-1}
          aria-label={heading(day)}
        >
          <header className="pv-managed-day__head">
            <h3 className="pv-managed-day__heading">{heading(day)}</h3>
            <PublishDrafts drafts={day.sessions.filter(isPlanned)} busy={busy} onPublish={onPublishAll} />
          </header>
          <ul className="pv-card pv-managed-day__sessions">
            {day.sessions.map((session) => (
              <ManagedSessionRow
                key={session.session_id}
                conference={conference}
                session={session}
                now={now}
                isEdited={session.session_id === edited}
                busy={busy}
                actions={actions}
              />
            ))}
          </ul>
        </section>
      ))}
    </>
  );
}

/** A draft that can be published without a question. */
function isPlanned({ published, live, status }: ConferenceSessionRecord): boolean {
  // A live draft stays out because its own button asks first, which `publishAll` doesn't do. A
  // cancelled one can still be published from its row.
  return !published && !live && status !== 'cancelled';
}

interface PublishDraftsProps {
  drafts: ConferenceSessionRecord[];
  busy: string | undefined;
  onPublish: ManagedScheduleProps['onPublishAll'];
}

/** A single one has a button of its own. */
function PublishDrafts({ drafts, busy, onPublish }: PublishDraftsProps) {
  const { t } = useTranslation();
  // Having at least two also makes sure of `drafts[0]`, whose id forms the busy key. For the
  // drafts 7 and 9 the console runs `7:publishAll`, so only the button of that day spins.
  if (drafts.length < 2) return null;
  return (
    <Button
      type="button"
      size="sm"
      variant="secondary"
      loading={busy === `${drafts[0]!.session_id}:publishAll`}
      disabled={busy !== undefined}
      onClick={() => onPublish(drafts)}
    >
      {t('conference.manage.publishDrafts', { n: drafts.length })}
    </Button>
  );
}

/** With the focus, so that the keyboard goes on there as well. */
function goTo(id: string, how?: ScrollIntoViewOptions): void {
  // An id that isn't on the page does nothing. `preventScroll` keeps the focus from moving the
  // page away from where `scrollIntoView` put it, and the target needs its `tabIndex` of -1, since
  // a section or list item can't take the focus without one.
  const element = document.getElementById(id);
  element?.scrollIntoView(how);
  element?.focus({ preventScroll: true });
}

/**
 * The buttons and the sections must build the same id: a day that begins with session 12 is
 * `day-12`.
 */
const dayId = (day: ScheduleDay) => `day-${day.sessions[0]!.session_id}`;

function withCount(label: string, number: number) {
  return (
    <>
      {label} <span className="pv-console__count">{number}</span>
    </>
  );
}
