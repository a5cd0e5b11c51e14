// A conference as the fields of its dialog hold it. (The administrators' form has fields of its own.)
import type { ConferenceInput } from '../../../api/conferences';
import type { ConferenceRecord, ConferenceStatusName } from '../../../api/records/conference';
import { toDateTimeLocalInput } from '../../../core/time/inputFields';
import { toInstant } from './sessionForm';

export interface ConferenceForm {
  name: string;
  organizer: string;
  location: string;
  website: string;
  start: string;
  end: string;
  description: string;
}

export function toConferenceForm(conference: ConferenceRecord): ConferenceForm {
  const { name, description, location = '', website_url = '', organizer_display_name = '' } = conference;
  return {
    name,
    organizer: organizer_display_name,
    location,
    website: website_url,
    start: toDateTimeLocalInput(conference.starts_on),
    end: toDateTimeLocalInput(conference.ends_on),
    description,
  };
}

/** What has no field stays as it is. */
export function fromConferenceForm(form: ConferenceForm, conference: ConferenceRecord): ConferenceInput {
  return {
    ...toConferenceInput(conference, conference.status),
    name: form.name.trim(),
    organizer_display_name: form.organizer,
    location: form.location,
    website_url: form.website,
    starts_on: toInstant(form.start, conference.starts_on),
    ends_on: toInstant(form.end, conference.ends_on),
    description: form.description,
  };
}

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
