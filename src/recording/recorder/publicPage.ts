import { isNotFoundError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import type { ConferenceRecordingTarget } from './recorderStore';

/** In another window, its organiser may have taken the recording out of the session, or the session off the programme. */
export async function isOffPublicPage(target: ConferenceRecordingTarget): Promise<boolean> {
  try {
    const { session } = await api.getConferenceSession(target.conference_slug, target.session_id);
    return !session.has_minutes;
  } catch (failure) {
    return isNotFoundError(failure);
  }
}

/** Its organiser may also have put it there again, or shown the session again, with all that was said meanwhile. */
export async function isBackOnPublicPage(
  target: ConferenceRecordingTarget,
  momentId: number,
): Promise<boolean> {
  try {
    const { session } = await api.getConferenceSession(target.conference_slug, target.session_id);
    if (!session.live) return false;
    // A live session refuses every other recording: asking for this one only tells whether it is there.
    await api.attachSessionMoment(target.conference_id, target.session_id, momentId);
    return true;
  } catch {
    return false;
  }
}
