// A conference as the fields of its dialog hold it. (The administrators' form has fields of its own.)
import type { ConferenceInput } from '../../../api/conferences';
import type { ConferenceRecord, ConferenceStatusName } from '../../../api/records/conference';
import { toDateTimeLocalInput } from '../../../core/time/inputFields';
import { userTimeZone } from '../../../core/time/zones';
import { toInstant } from './sessionForm';

export interface ConferenceForm {
  name: string;
  organizer: string;
  location: string;
  website: string;
  /**
   * Decides which instants the start and end below stand for, so the three belong together.
   */
  timeZone: string;
  /** As their fields write them, by the clock of that zone. */
  start: string;
  end: string;
  description: string;
}

/** Whose clock the organiser's pages speak. */
export function conferenceTimeZone({ time_zone }: Pick<ConferenceRecord, 'time_zone'>): string {
  // An empty zone falls back to the user's just as a missing one does, which ?? would not do.
  return time_zone || userTimeZone();
}

export function toConferenceForm(conference: ConferenceRecord): ConferenceForm {
  const { name, description, location = '', website_url = '', organizer_display_name = '' } = conference;
  // One zone serves both times and is kept in the form, so that fromConferenceForm can read the
  // hours by the clock they were written with.
  const timeZone = conferenceTimeZone(conference);
  return {
    name,
    organizer: organizer_display_name,
    location,
    website: website_url,
    timeZone,
    start: toDateTimeLocalInput(conference.starts_on, timeZone),
    end: toDateTimeLocalInput(conference.ends_on, timeZone),
    description,
  };
}

/** What has no field stays as it is. */
export function fromConferenceForm(form: ConferenceForm, conference: ConferenceRecord): ConferenceInput {
  // The record is spread first and the form's fields override it, so cover_image_url and status
  // pass through. Times are read in the form's zone: with zone and field unchanged, toInstant
  // returns the saved instant, seconds included.
  return {
    ...toConferenceInput(conference, conference.status),
    name: form.name.trim(),
    organizer_display_name: form.organizer,
    location: form.location,
    website_url: form.website,
    time_zone: form.timeZone,
    starts_on: toInstant(form.start, form.timeZone, conference.starts_on),
    ends_on: toInstant(form.end, form.timeZone, conference.ends_on),
    description: form.description,
  };
}

/**
 * Names its fields instead of spreading the record, so that others, such as slug and
 * conference_id, don't get into the input. With the status as a parameter, a caller can change it
 * and keep the rest as saved.
 */
export function toConferenceInput(
  conference: ConferenceRecord,
  status: ConferenceStatusName,
): ConferenceInput {
  const { name, description, cover_image_url, website_url, location, time_zone } = conference;
  const { starts_on, ends_on, organizer_display_name } = conference;
  return {
    name,
    description,
    cover_image_url,
    website_url,
    location,
    time_zone,
    starts_on,
    ends_on,
    status,
    organizer_display_name,
  };
}
