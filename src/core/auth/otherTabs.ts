// The tabs of a browser show one session. Who signs out in one of them expects to be signed out in all, and who signs in
// takes the place of the last user: another tab would go on showing his minutes to whoever sits down at the screen next.
import { endSessionHere, giveWayToOtherUser } from '../http/refresh';
import { hasAccessToken, tokenUserId } from '../http/tokens';

type SessionChange = 'signed-in' | 'signed-out';

interface SessionNews {
  change: SessionChange;
  userId: number | null;
}

export function tellOtherTabs(change: SessionChange, userId: number | null): void {
  const channel = openChannel();
  const news: SessionNews = { change, userId };
  // oxlint-disable-next-line unicorn/require-post-message-target-origin -- A channel is of one origin anyway.
  channel?.postMessage(news);
  channel?.close();
}

/** To this tab no news is a sign-out of its own: a recording that runs here is kept for its owner. */
export function followOtherTabs(): void {
  openChannel()?.addEventListener('message', ({ data }: MessageEvent<SessionNews>) => {
    if (!hasAccessToken()) return;
    // News also come back to the tab that sent them.
    const isOwnUser = data.userId === tokenUserId();
    if (data.change === 'signed-in' && !isOwnUser) giveWayToOtherUser();
    if (data.change === 'signed-out' && isOwnUser) endSessionHere('signed-out-elsewhere');
  });
}

/** None where the browser forbids this site to keep anything: each tab then has a session of its own. */
function openChannel(): BroadcastChannel | undefined {
  try {
    return new BroadcastChannel('parlevo.session');
  } catch {
    return undefined;
  }
}
