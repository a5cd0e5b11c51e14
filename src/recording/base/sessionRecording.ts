import type { ConferenceSessionRecord } from '../../api/records/conference';
import { apiErrorCode } from '../../core/errors/apiError';
import { api } from '../../core/http/api';

/** What was recorded for a conference session becomes part of it, also after a recording that has broken off. */
export async function addSessionRecording(
  conferenceId: number,
  sessionId: number,
  momentId: number,
): Promise<ConferenceSessionRecord> {
  try {
    return await api.attachSessionMoment(conferenceId, sessionId, momentId);
  } catch (failure) {
    const hasOthers = ['CONFERENCE_SESSION_HAS_MINUTES', 'CONFERENCE_SESSION_LIVE'];
    if (!hasOthers.includes(apiErrorCode(failure))) throw failure;
    return api.attachSessionMoment(conferenceId, sessionId, momentId, { goesOn: true });
  }
}
