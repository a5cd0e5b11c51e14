import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import { groupSessionsByDay, type ScheduleDay } from '../../../core/conference/schedule';
import { formatDayHeading } from '../../../core/time/format';
import { userTimeZone } from '../../../core/time/zones';
import { SegmentedTabs } from '../../../core/ui/SegmentedTabs';
import { ManagedSessionRow, type SessionActions } from './ManagedSessionRow';
import { sessionRowId } from './sessionRows';
import { sessionFilters, type SessionFilter } from './sessionStanding';
import { useEditedSession } from './useConsoleReturn';

interface ManagedScheduleProps {
  conference: ConferenceRecord;
  sessions: ConferenceSessionRecord[];
  now: Date;
  busy: string | undefined;
  actions: SessionActions;
}

export function ManagedSchedule({ conference, sessions, now, busy, actions }: ManagedScheduleProps) {
  const { t } = useTranslation();
  const [chosen, setFilter] = useState<SessionFilter>('all');
  const edited = useEditedSession();
  const matching = (filter: SessionFilter) =>
    sessions.filter((session) => sessionFilters[filter](session, now));
  const [drafts, withoutMinutes] = [matching('draft').length, matching('no-minutes').length];
  // The last one was just published or given its minutes.
  const filter = matching(chosen).length > 0 ? chosen : 'all';

  const days = groupSessionsByDay(matching(filter), userTimeZone());

  // In the list that this tab saw last, a new session is missing, and one that was moved stands in its old place.
  const place = sessions.find(({ session_id }) => session_id === edited)?.starts_at;
  useEffect(() => {
    if (edited && place) goTo(sessionRowId(edited), { block: 'center', behavior: 'instant' });
  }, [edited, place]);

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
              {heading(day, now)}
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
          aria-label={heading(day, now)}
        >
          <h3 className="pv-managed-day__heading">{heading(day, now)}</h3>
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

const heading = (day: ScheduleDay, now: Date) => formatDayHeading(new Date(day.sessions[0]!.starts_at), now);

/** With the focus, so that the keyboard goes on there as well. */
function goTo(id: string, how?: ScrollIntoViewOptions): void {
  const element = document.getElementById(id);
  element?.scrollIntoView(how);
  element?.focus({ preventScroll: true });
}

const dayId = (day: ScheduleDay) => `day-${day.sessions[0]!.session_id}`;

function withCount(label: string, number: number) {
  return (
    <>
      {label} <span className="pv-console__count">{number}</span>
    </>
  );
}
