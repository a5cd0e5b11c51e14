// The page that somebody asked for who had to sign in first. The tab remembers it, since the way by WeChat leaves the client.
import { tokenUserId } from '../http/tokens';
import { routes } from '../routes';
import { onSessionReset } from '../session/generation';
import { readStoredJson, removeStored, writeStoredJson } from '../util/storage';
import { useAuthStore } from './authStore';

interface WantedPage {
  address: string;
  /** Who may be led there; null where anybody may. */
  userId: number | null;
}

const storageKey = 'parlevo.wanted_page';
const nobody = 0;

/** Whoever was signed in here last. His page means nothing to the next user, and after a sign-out nothing to himself. */
let lastUserId: number | null = null;
useAuthStore.subscribe(({ authed }) => {
  if (authed) lastUserId = tokenUserId();
});
onSessionReset((reason) => {
  if (reason === 'signed-out') lastUserId = nobody;
});

export function rememberWantedPage(address: string): void {
  const wanted: WantedPage = { address, userId: lastUserId };
  writeStoredJson(storageKey, wanted, 'tab');
}

/** Once the user has arrived there, or elsewhere. */
export function forgetWantedPage(): void {
  removeStored(storageKey, 'tab');
}

/** Where to go after signing in. */
export function wantedPage(): string {
  const wanted = readStoredJson(storageKey, 'tab') as WantedPage | undefined;
  const isOwn = wanted?.userId === null || wanted?.userId === tokenUserId();
  return wanted && isOwn ? wanted.address : routes.home;
}
