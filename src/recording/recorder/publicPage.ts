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
