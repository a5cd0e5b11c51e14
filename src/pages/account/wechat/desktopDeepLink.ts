// The link by which the system's browser hands a finished WeChat sign-in to the desktop app.
import { parseUrl } from '../../../core/util/parseUrl';
import { takeDesktopOAuthState, type OAuthIntent } from './oauthState';

const scheme = 'parlevo-oauth:';
const target = 'auth/wechat';

export function buildDesktopOAuthDeepLink(code: string, state: string): string {
  return `${scheme}//${target}?${new URLSearchParams({ code, state })}`;
}

export function parseDesktopOAuthDeepLink(link: string): { code: string; state: string } | undefined {
  const url = parseUrl(link);
  if (url?.protocol !== scheme) return undefined;
  // Older engines read the host of an unknown scheme as part of the path.
  if ((url.host + url.pathname).replace(/^\/+|\/+$/g, '') !== target) return undefined;
  const code = url.searchParams.get('code')?.trim();
  const state = url.searchParams.get('state')?.trim();
  return code && state ? { code, state } : undefined;
}

/** What the link brings, if it answers the sign-in that this app is waiting for. That one is then over either way. */
export function matchDesktopOAuthDeepLink(link: string): { code: string; intent: OAuthIntent } | undefined {
  const answer = parseDesktopOAuthDeepLink(link);
  if (!answer) return undefined;
  const pending = takeDesktopOAuthState();
  return pending?.state === answer.state ? { code: answer.code, intent: pending.intent } : undefined;
}
