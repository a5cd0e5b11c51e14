// A session as the editor's fields hold it.
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { sessionToInput, type SessionInput } from '../../../core/conference/editing';
import { fromDateTimeLocalInput, toDateTimeLocalInput } from '../../../core/time/inputFields';
import { userTimeZone } from '../../../core/time/zones';
import { changedFields } from '../../../core/unsaved/unsavedForm';

export interface SessionForm extends Pick<SessionInput, 'title' | 'description' | 'speakers'> {
  track: string;
  room: string;
  /** As their fields write them: half-typed times are none yet. */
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

export function toSessionForm(session: ConferenceSessionRecord): SessionForm {
  const { title, description, speakers, track = '', room = '', starts_at, ends_at } = sessionToInput(session);
  return {
    title,
    description,
    track,
    room,
    speakers,
    start: toDateTimeLocalInput(starts_at),
    end: toDateTimeLocalInput(ends_at),
  };
}

/**
 * Nothing without a title and a start.
 * @param session to which the form belongs; none for a new one
 */
export function fromSessionForm(
  form: SessionForm,
  session: ConferenceSessionRecord | undefined,
): SessionInput | undefined {
  const title = form.title.trim();
  const starts_at = toInstant(form.start, session?.starts_at);
  if (!title || !starts_at) return undefined;
  return {
    title,
    description: form.description,
    track: form.track,
    room: form.room,
    speakers: form.speakers.filter(({ name }) => name.trim()),
    starts_at,
    ends_at: toInstant(form.end, session?.ends_at),
    time_zone: session ? session.time_zone : userTimeZone(),
    status: session?.status ?? 'scheduled',
  };
}

/** A field holds only minutes: an instant that nobody has changed keeps its seconds. */
export function toInstant(field: string, saved: string | undefined): string | undefined {
  return saved && field === toDateTimeLocalInput(saved) ? saved : fromDateTimeLocalInput(field);
}

/** Whether the session is already as it shall be: its save has arrived, only the answer has not. */
export function holds(session: ConferenceSessionRecord, input: SessionInput): boolean {
  const saved = withoutSpeakerIds(toSessionForm(session));
  return changedFields(saved, withoutSpeakerIds(toSessionForm({ ...session, ...input }))).length === 0;
}

/** The service gives them to new speakers. */
function withoutSpeakerIds(form: SessionForm): SessionForm {
  return { ...form, speakers: form.speakers.map((speaker) => ({ ...speaker, speaker_id: undefined })) };
}
