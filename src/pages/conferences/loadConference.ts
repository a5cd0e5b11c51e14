import type { ConferenceWithSessionsRecord } from '../../api/records/conference';
import { fetchAllPages } from '../../core/conference/allPages';
import { api } from '../../core/http/api';

const pageSize = 100;

/** With its first sessions, which are enough for most visits, or with the whole schedule. */
export async function loadConference(slug: string, whole: boolean): Promise<ConferenceWithSessionsRecord> {
  const first = await api.getConference(slug);
  const next = first.sessions_next_page_token;
  if (!whole || !next) return first;
  const later = await fetchAllPages(
    (token) => api.listConferenceSessions(slug, { limit: pageSize, page_token: token || next }),
    Infinity,
  );
  // A session that was moved meanwhile may stand on two pages.
  const known = new Set(first.sessions.map(({ session_id }) => session_id));
  const others = later.items.filter(({ session_id }) => !known.has(session_id));
  return { ...first, sessions: [...first.sessions, ...others], sessions_next_page_token: '' };
}
