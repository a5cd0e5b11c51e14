/*
 * Fetches a conference by slug and, when the whole schedule is wanted, follows the page token and
 * merges the later sessions in.
 */
import type { ConferenceWithSessionsRecord } from '../../api/records/conference';
import { withoutRepeated } from '../../core/conference/schedule';
import { api } from '../../core/http/api';
import { fetchAllPages } from '../../core/util/allPages';

const pageSize = 100;

/** With its first sessions, which are enough for most visits, or with the whole schedule. */
export async function loadConference(slug: string, whole: boolean): Promise<ConferenceWithSessionsRecord> {
  const first = await api.getConference(slug);
  const next = first.sessions_next_page_token;
  // Without a token, the first answer already holds all sessions.
  if (!whole || !next) return first;
  // The first call has no token of its own and starts from next; otherwise it would read the
  // opening page again.
  const later = await fetchAllPages(
    (token) => api.listConferenceSessions(slug, { limit: pageSize, page_token: token || next }),
    Infinity,
  );
  // A session can turn up on two pages if the list shifts between requests.
  const sessions = withoutRepeated([...first.sessions, ...later.items]);
  // The empty token tells callers that nothing is left to load; it must come after the spread to
  // override the old one.
  return { ...first, sessions, sessions_next_page_token: '' };
}
