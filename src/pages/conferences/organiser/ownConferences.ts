// What organisers read of their conferences: all of it, since what is missing may stand anywhere in the schedule.
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import { withoutRepeated } from '../../../core/conference/schedule';
import { api } from '../../../core/http/api';
import { fetchAllPages } from '../../../core/util/allPages';

const pageSize = 100;

export async function loadOwnConferences(): Promise<ConferenceRecord[]> {
  const { items } = await fetchAllPages(
    (page_token) => api.listMyConferences({ limit: pageSize, page_token }),
    Infinity,
  );
  return items;
}

/** None when the user doesn't organise it. */
export async function findOwnConference(slug: string): Promise<ConferenceRecord | undefined> {
  return (await loadOwnConferences()).find((conference) => conference.slug === slug);
}

export async function loadAllSessions(conferenceId: number): Promise<ConferenceSessionRecord[]> {
  const { items } = await fetchAllPages(
    (page_token) => api.listOrganizerConferenceSessions(conferenceId, { limit: pageSize, page_token }),
    Infinity,
  );
  return withoutRepeated(items);
}
