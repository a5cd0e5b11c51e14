// A session as the editor's fields hold it.
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { sessionToInput, type SessionInput } from '../../../core/conference/editing';
import { fromDateTimeLocalInput, toDateTimeLocalInput } from '../../../core/time/inputFields';
import { changedFields } from '../../../core/unsaved/unsavedForm';
import { movedEnd } from './movingPeriod';

export interface SessionForm extends Pick<SessionInput, 'title' | 'description' | 'speakers'> {
  track: string;
  room: string;
  /** As their fields write them, by the clock of the conference: half-typed times are none yet. */
  start: string;
  end: string;
}

export const emptySessionForm: SessionForm = {
  title: '',
  description: '',
  track: '',
  room: '',
  speakers: [],
  start: '',
  end: '',
};

/** Goes on where the one that was planned last ends, so that a programme can be typed without its dates. */
export function nextSessionForm(sessions: ConferenceSessionRecord[], timeZone: string): SessionForm {
  const last = sessions.toSorted((a, b) => a.session_id - b.session_id).at(-1);
  if (!last) return emptySessionForm;
  const { track, room, start, end } = toSessionForm(last, timeZone);
  return {
    ...emptySessionForm,
    track,
    room,
    start: end || start,
    end: movedEnd({ start, end }, end) ?? '',
  };
}

export function toSessionForm(session: ConferenceSessionRecord, timeZone: string): SessionForm {
  const { title, description, speakers, track = '', room = '', starts_at, ends_at } = sessionToInput(session);
  return {
    title,
    description,
    track,
    room,
    speakers,
    start: toDateTimeLocalInput(starts_at, timeZone),
    end: toDateTimeLocalInput(ends_at, timeZone),
  };
}

/**
 * Nothing without a title and a start.
 * @param timeZone of the conference
 * @param session to which the form belongs; none for a new one
 */
export function fromSessionForm(
  form: SessionForm,
  timeZone: string,
  session?: ConferenceSessionRecord,
): SessionInput | undefined {
  const title = form.title.trim();
  const starts_at = toInstant(form.start, timeZone, session?.starts_at);
  if (!title || !starts_at) return undefined;
  return {
    title,
    description: form.description,
    track: form.track,
    room: form.room,
    speakers: form.speakers.filter(({ name }) => name.trim()),
    starts_at,
    ends_at: toInstant(form.end, timeZone, session?.ends_at),
    time_zone: timeZone,
    status: session?.status ?? 'scheduled',
  };
}

/** One that is held in the same room while the session of the form lasts. */
export function sessionInTheWay(
  { room, start, end }: SessionForm,
  timeZone: string,
  others: ConferenceSessionRecord[],
): ConferenceSessionRecord | undefined {
  const [begins = '', ends] = [start, end].map((field) => fromDateTimeLocalInput(field, timeZone));
  const period = (from: string, to = from) => ({
    from: Date.parse(from),
    to: Math.max(Date.parse(to), Date.parse(from) + 1),
  });
  const own = period(begins, ends);
  return others.find((other) => {
    const { from, to } = period(other.starts_at, other.ends_at);
    const isHere = room.trim() !== '' && other.room?.trim() === room.trim() && other.status !== 'cancelled';
    return isHere && from < own.to && own.from < to;
  });
}

/** A field holds only minutes: an instant that nobody has changed keeps its seconds. */
export function toInstant(field: string, timeZone: string, saved: string | undefined): string | undefined {
  const isSaved = saved && field === toDateTimeLocalInput(saved, timeZone);
  return isSaved ? saved : fromDateTimeLocalInput(field, timeZone);
}

/** Whether the session is already as it shall be: its save has arrived, only the answer has not. */
export function holds(session: ConferenceSessionRecord, input: SessionInput): boolean {
  const [saved, wanted] = [session, { ...session, ...input }].map((one) =>
    withoutSpeakerIds(toSessionForm(one, 'UTC')),
  );
  return changedFields(saved!, wanted!).length === 0;
}

/** The service gives them to new speakers. */
function withoutSpeakerIds(form: SessionForm): SessionForm {
  return { ...form, speakers: form.speakers.map((speaker) => ({ ...speaker, speaker_id: undefined })) };
}
