// Who signs out in one tab expects to be signed out in all: another one would go on showing his minutes to whoever sits
// down at the screen next.
import { endSessionExpired } from '../http/refresh';
import { hasAccessToken } from '../http/tokens';

const channelName = 'parlevo.signed-out';

export function signOutOtherTabs(): void {
  const channel = new BroadcastChannel(channelName);
  // oxlint-disable-next-line unicorn/require-post-message-target-origin -- A channel is of one origin anyway.
  channel.postMessage(null);
  channel.close();
}

/** To this tab it is no sign-out of its own: a recording that runs here is kept for its owner. */
export function followSignOutOfOtherTabs(): void {
  new BroadcastChannel(channelName).addEventListener('message', () => {
    // The message also comes back to the tab that sent it, which holds no token any more.
    if (hasAccessToken()) endSessionExpired();
  });
}
