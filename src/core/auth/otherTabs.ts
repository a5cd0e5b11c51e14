// The tabs of a browser show one session. Who signs out in one of them expects to be signed out in all, and who signs in
// takes the place of the last user: another tab would go on showing his minutes to whoever sits down at the screen next.
import { endSessionHere, giveWayToOtherUser } from '../http/refresh';
import { hasAccessToken, tokenUserId } from '../http/tokens';
import { tabChannel } from '../util/tabChannel';

type SessionChange = 'signed-in' | 'signed-out';

const channel = tabChannel<{ change: SessionChange; userId: number | null }>('parlevo.session');

export function tellOtherTabs(change: SessionChange, userId: number | null): void {
  channel.tell({ change, userId });
}

/** To this tab no news is a sign-out of its own: a recording that runs here is kept for its owner. */
export function followOtherTabs(): void {
  channel.follow(({ change, userId }) => {
    if (!hasAccessToken()) return;
    // News also come back to the tab that sent them.
    const isOwnUser = userId === tokenUserId();
    if (change === 'signed-in' && !isOwnUser) giveWayToOtherUser();
    if (change === 'signed-out' && isOwnUser) endSessionHere('signed-out-elsewhere');
  });
}
