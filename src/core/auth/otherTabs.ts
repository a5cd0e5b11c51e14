// The tabs of a browser show one session. Who signs out in one of them expects to be signed out in all, and who signs in
// takes the place of the last user: another tab would go on showing his minutes to whoever sits down at the screen next.
import { endSessionHere, giveWayToOtherUser } from '../http/refresh';
import { hasAccessToken, tokenUserId } from '../http/tokens';
import { tabChannel } from '../util/tabChannel';
import { clearForSignOut } from './userHooks';

type SessionChange = 'signed-in' | 'signed-out';

const channel = tabChannel<{ change: SessionChange; userId: number | null }>('parlevo.session');

export function tellOtherTabs(change: SessionChange, userId: number | null): void {
  channel.tell({ change, userId });
}

export function followOtherTabs(): void {
  channel.follow(({ change, userId }) => {
    if (!hasAccessToken()) return;
    // News also come back to the tab that sent them.
    const isOwnUser = userId === tokenUserId();
    if (change === 'signed-in' && !isOwnUser) giveWayToOtherUser();
    if (change === 'signed-out' && isOwnUser) {
      // He has agreed there to lose what isn't saved here.
      if (userId) void clearForSignOut(userId);
      endSessionHere('signed-out');
    }
  });
}
