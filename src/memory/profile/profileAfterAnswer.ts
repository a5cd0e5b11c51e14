// An answer in the chat may teach the service something about the user: looks for it in the background.
import { abortableDelay } from '../../core/util/abort';
import { isSessionCurrent, onSessionReset, sessionGeneration } from '../../core/session/generation';
import { freshProfile, readProfile, useProfileStore } from './profileStore';

/** Soon at first, then every half minute: ten minutes in all. */
const profilePollDelays = [2000, 4000, 8000, 16_000, ...Array<number>(18).fill(30_000)];

let looking: AbortController | undefined;

onSessionReset(() => looking?.abort());

/** Ends with the first profile that differs from `etagBefore`, that of the time before the question. */
export async function pollProfileAfterAnswer(
  etagBefore: string | undefined,
  session = sessionGeneration(),
): Promise<void> {
  if (!etagBefore) return;
  looking?.abort();
  const own = new AbortController();
  looking = own;
  const isOver = () => own.signal.aborted || !isSessionCurrent(session);

  for (const delay of profilePollDelays) {
    const waited = await abortableDelay(delay, own.signal).then(
      () => true,
      () => false,
    );
    if (!waited || isOver() || useProfileStore.getState().profile?.profile_etag !== etagBefore) return;
    const profile = await readProfile().catch(() => undefined);
    if (isOver()) return;
    if (profile && profile.profile_etag !== etagBefore) {
      useProfileStore.setState(freshProfile(profile));
      return;
    }
  }
}
