// The signed-in user, and every way to become one.
//
// A session lasts until a sign-in has succeeded or the user signs out: a mistyped password ends nothing. Two guards keep
// actions apart that overlap: the request counter lets the latest sign-in or sign-out win, and the session generation drops
// whatever outlives its session.
import { create } from 'zustand';
import type { AuthTokensRecord, UserRecord, WechatLoginResultRecord } from '../../api/records/account';
import { apiErrorMessage, isRetryableApiError } from '../errors/apiError';
import { api } from '../http/api';
import { i18n } from '../language/i18n';
import { onServiceReturn, watchForReturn } from '../http/outage';
import { refreshAccessToken } from '../http/refresh';
import {
  accessToken,
  clearTokens,
  forgetHeldTokens,
  hasAccessToken,
  needsBootstrap,
  ownRefreshToken,
  storeTokens,
  tokenUserId,
} from '../http/tokens';
import {
  isSessionCurrent,
  onSessionReset,
  resetSessionState,
  sessionGeneration,
} from '../session/generation';
import { endImpersonation, isImpersonating } from '../session/impersonation';
import { abortableDelay } from '../util/abort';
import { sharedRuns } from '../util/singleFlight';
import { rememberSignIn } from './earlierSignIn';
import { tellOtherTabs } from './otherTabs';
import { announceUser, clearForSignOut, clearingFinished } from './userHooks';

type ApiInput<Operation extends keyof typeof api> = Parameters<(typeof api)[Operation]>[0];

interface AuthState {
  user: UserRecord | null;
  /** An action that shows its progress is running. */
  loading: boolean;
  /** What the user reads about the last failed action. */
  error: string | null;
  /** An access token is held. The user may still be unknown, when loading him failed. */
  authed: boolean;
  /**
   * The session of an earlier page load is being restored, for as long as the service has neither confirmed nor refused it: not
   * yet time to show the sign-in page.
   */
  bootstrapping: boolean;
}

interface AuthActions {
  bootstrap(): Promise<void>;
  /** Never fails; see `error`. */
  loadMe(): Promise<void>;
  signIn(input: ApiInput<'login'>): Promise<void>;
  signInWithSMS(input: ApiInput<'smsLogin'>): Promise<void>;
  /** Signs in, or answers that a phone must be bound first: `bindWechatPhone` then completes the sign-in. */
  loginWithWechat(code: string): Promise<WechatLoginResultRecord>;
  bindWechatPhone(input: ApiInput<'bindWechatPhone'>): Promise<void>;
  register(input: ApiInput<'register'>): Promise<void>;
  resetPassword(input: ApiInput<'resetPassword'>): Promise<void>;
  changePassword(input: ApiInput<'changePassword'>): Promise<void>;
  /**
   * Reads signed out at once; completes when the service knows and what the user had not yet saved is gone from this device.
   * Whoever offers it asks him first.
   */
  signOut(): Promise<void>;
  updateMe(input: ApiInput<'updateMe'>): Promise<void>;
  updateAvatar(image: File): Promise<void>;
  bindEmail(input: ApiInput<'bindEmail'>): Promise<void>;
  bindPhone(input: ApiInput<'bindPhone'>): Promise<void>;
  bindWechat(code: string): Promise<void>;
  setUser(user: UserRecord | null): void;
}

const signedOut: AuthState = { user: null, loading: false, error: null, authed: false, bootstrapping: false };

const longestClearingMs = 2000;

let latestRequest = 0;
/** The page is about to be loaded anew, for another user. */
let isReloading = false;
const loads = sharedRuns();

export const useAuthStore = create<AuthState & AuthActions>()((set, get) => {
  async function runSignIn(requestTokens: () => Promise<AuthTokensRecord>): Promise<void> {
    const request = ++latestRequest;
    const isLatest = () => request === latestRequest;
    set({ loading: true, error: null });
    let unused: AuthTokensRecord | undefined;
    try {
      const tokens = await requestTokens();
      unused = tokens;
      const user = await api.getMe(tokens.access_token);
      await clearingFinished();
      if (!isLatest()) return;

      // The last session ends here, and takes its requests along before the next one has a token to lend them.
      endImpersonation();
      forgetHeldTokens();
      await resetSessionState('signing-in');
      if (!isLatest()) return;
      storeTokens(tokens);
      rememberSignIn();
      unused = undefined;
      set({ user, authed: true });
      announceUser(user.id);
      tellOtherTabs('signed-in', tokenUserId());
    } catch (failure) {
      if (isLatest()) set({ error: apiErrorMessage(failure) });
      throw failure;
    } finally {
      if (unused) void api.logout(unused.refresh_token, unused.access_token).catch(() => undefined);
      if (isLatest()) set({ loading: false });
    }
  }

  /** A change of the own account that shows its progress and its failure. */
  async function runChange<Answer>(
    change: () => Promise<Answer>,
    apply: (answer: Answer) => void,
  ): Promise<void> {
    const generation = sessionGeneration();
    set({ loading: true, error: null });
    try {
      const answer = await change();
      if (isSessionCurrent(generation)) apply(answer);
    } catch (failure) {
      if (isSessionCurrent(generation)) set({ error: apiErrorMessage(failure) });
      throw failure;
    } finally {
      if (isSessionCurrent(generation)) set({ loading: false });
    }
  }

  /** A new sign-in method for the account; its dialog shows progress and failure itself. */
  async function bind(request: Promise<UserRecord>): Promise<void> {
    const generation = sessionGeneration();
    const user = await request;
    if (isSessionCurrent(generation)) set({ user });
  }

  async function loadUser(): Promise<void> {
    const generation = sessionGeneration();
    set({ loading: true });
    try {
      const user = await api.getMe();
      if (!isSessionCurrent(generation)) return;
      set({ user, authed: true, error: null });
      announceUser(user.id);
    } catch (failure) {
      if (isSessionCurrent(generation)) set({ error: apiErrorMessage(failure) });
    } finally {
      if (isSessionCurrent(generation)) set({ loading: false });
    }
  }

  return {
    ...signedOut,
    authed: hasAccessToken(),
    bootstrapping: needsBootstrap(),

    async bootstrap() {
      if (get().bootstrapping) await takeUpStoredSession();
    },

    loadMe: () => loads.share('user', loadUser),

    signIn: (input) => runSignIn(() => api.login(input)),
    signInWithSMS: (input) => runSignIn(() => api.smsLogin(input)),
    bindWechatPhone: (input) => runSignIn(() => api.bindWechatPhone(input)),
    register: (input) => runSignIn(() => api.register(input)),
    resetPassword: (input) => runSignIn(() => api.resetPassword(input)),

    async loginWithWechat(code) {
      const result = await api.wechatLogin(code);
      if (result.kind === 'tokens') await runSignIn(() => Promise.resolve(result.tokens));
      return result;
    },

    changePassword: (input) =>
      runChange(
        () => api.changePassword(input),
        (tokens) => {
          // While an administrator acts as the user, these are not the administrator's own.
          if (!isImpersonating()) storeTokens(tokens);
          set({ authed: true });
        },
      ),
    updateMe: (input) =>
      runChange(
        () => api.updateMe(input),
        (user) => set({ user }),
      ),
    updateAvatar: (image) =>
      runChange(
        () => api.updateMyAvatar(image),
        (user) => set({ user }),
      ),

    bindEmail: (input) => bind(api.bindEmail(input)),
    bindPhone: (input) => bind(api.bindPhone(input)),
    bindWechat: (code) => bind(api.bindWechat(code)),

    setUser(user) {
      set({ user });
      if (user) announceUser(user.id);
    },

    async signOut() {
      latestRequest += 1;
      const userId = tokenUserId() ?? get().user?.id ?? null;
      const [refreshToken, token] = [ownRefreshToken(), accessToken() ?? undefined];
      const cleared = userId === null ? undefined : clearForSignOut(userId, token);
      // The service may be out of reach; on this device the user is signed out all the same.
      const revoked = refreshToken ? revokeAfter(cleared, refreshToken, token) : undefined;
      endImpersonation();
      clearTokens();
      void resetSessionState('signed-out');
      tellOtherTabs('signed-out', userId);
      await Promise.all([revoked, cleared]);
    },
  };
});

onSessionReset((reason) => {
  loads.clear();
  // Until the reload that follows, the guards wait instead of leading to the sign-in page.
  isReloading ||= reason === 'user-changed' || reason === 'impersonation-ended';
  // Whoever is in the middle of something wants to know why he is asked to sign in.
  const surprises = reason === 'expired' && useAuthStore.getState().authed;
  useAuthStore.setState({
    ...signedOut,
    bootstrapping: isReloading,
    loading: reason === 'signing-in',
    error: surprises ? i18n.t('errors.sessionExpired') : null,
  });
});

/** What is deleted at the service as well is deleted in this session, which lasts no longer than it must. */
async function revokeAfter(
  cleared: Promise<unknown> | undefined,
  refreshToken: string,
  token: string | undefined,
): Promise<void> {
  await Promise.race([Promise.allSettled([cleared]), abortableDelay(longestClearingMs)]);
  await api.logout(refreshToken, token).catch(() => undefined);
}

/** Who owns what is recorded now; none while no user is loaded. */
export function currentOwnerId(): string | null {
  const { authed, user } = useAuthStore.getState();
  return authed && user ? String(user.id) : null;
}

/**
 * For a page without a session although this browser has one: the service was away while it loaded, or somebody has signed in
 * in another tab. Never fails.
 */
export async function restoreSession(): Promise<void> {
  const { authed, loading } = useAuthStore.getState();
  if (authed || loading || isReloading) return;
  if (needsBootstrap()) await takeUpStoredSession();
  // Somebody has signed out in another tab: there is nothing left to wait for.
  else useAuthStore.setState({ bootstrapping: false });
}

async function takeUpStoredSession(): Promise<void> {
  const generation = sessionGeneration();
  try {
    await refreshAccessToken();
  } catch (failure) {
    if (!isSessionCurrent(generation)) return;
    // While the service is away the stored token stays, for another try.
    if (needsBootstrap() && isRetryableApiError(failure)) watchForReturn();
    else useAuthStore.setState({ bootstrapping: false });
    return;
  }
  if (!isSessionCurrent(generation)) return;
  rememberSignIn();
  useAuthStore.setState({ authed: true });
  await useAuthStore.getState().loadMe();
  if (isSessionCurrent(generation)) useAuthStore.setState({ bootstrapping: false });
}

/** Signed in, but loading the user failed: without him, recordings would have no owner. */
export function loadMissingUser(): void {
  const { authed, user, bootstrapping, loadMe } = useAuthStore.getState();
  if (authed && !user && !bootstrapping) void loadMe();
}

/** While nothing tells that the service is back. */
const retryMs = 15_000;

/** Tries again as soon as the network or the user is back, or another tab has stored a session; else now and then. */
export function installSessionRetries(): void {
  const retry = () => {
    loadMissingUser();
    void restoreSession();
  };
  onServiceReturn(retry);
  addEventListener('online', retry);
  addEventListener('storage', retry);
  setInterval(retry, retryMs);
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') retry();
  });
}
