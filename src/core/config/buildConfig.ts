// The one configuration of the client, fixed when it is built and checked before anything else runs.
import { version } from '../../../package.json';
import { parseUrl } from '../util/parseUrl';

export interface BuildConfig {
  /** "browser": a website. "shell": the bundle that the desktop or Android shell loads. */
  target: 'browser' | 'shell';
  /** Path of the REST API and the live channels on the API origin. */
  apiBasePath: string;
  apiOrigin: string;
  /** The public website: share links and relative download addresses start here. */
  siteOrigin: string;
  appVersion: string;
  wechatAppId: string;
  /** What stands before "/connect/qrconnect" in the address of WeChat's QR sign-in page. */
  wechatOrigin: string;
  /** How the service ends the made-up e-mail address of an account that has only a phone. */
  placeholderEmailSuffix: string;
}

/** Raises an error in English that names the first wrong value; no language is set up yet. */
export function validateBuildConfig(values: BuildConfig): BuildConfig {
  return {
    // The order decides which of several wrong values is named.
    apiBasePath: validBasePath(values.apiBasePath),
    appVersion: requiredText(values.appVersion, 'App version'),
    wechatAppId: requiredText(values.wechatAppId, 'Wechat app id'),
    apiOrigin: bareOrigin(values.apiOrigin, 'API origin'),
    siteOrigin: bareOrigin(values.siteOrigin, 'Site origin'),
    wechatOrigin: withoutTrailingSlashes(httpAddress(values.wechatOrigin, 'Wechat origin').text),
    placeholderEmailSuffix: requiredText(values.placeholderEmailSuffix, 'Placeholder e-mail suffix'),
    target: values.target,
  };
}

function validBasePath(value: string): string {
  const path = requiredText(value, 'API base path');
  if (!path.startsWith('/') || path.startsWith('//'))
    throw new Error('API base path must be an absolute same-origin path');
  return withoutTrailingSlashes(path) || '/';
}

function requiredText(value: unknown, label: string): string {
  const text = typeof value === 'string' ? value.trim() : '';
  if (!text) throw new Error(`${label} is required`);
  return text;
}

function httpAddress(value: string, label: string): { text: string; url: URL } {
  const text = requiredText(value, label);
  const url = parseUrl(text);
  if (!url) throw new Error(`${label} must be an absolute URL`);
  if (url.protocol !== 'https:' && url.protocol !== 'http:') throw new Error(`${label} must be http(s)`);
  return { text, url };
}

function bareOrigin(value: string, label: string): string {
  const { text, url } = httpAddress(value, label);
  if (withoutTrailingSlashes(text) !== url.origin)
    throw new Error(`${label} must be a bare origin without a path`);
  return url.origin;
}

function withoutTrailingSlashes(text: string): string {
  return text.replace(/\/+$/, '');
}

/** One bundle serves any address when no origin is built in. Outside a page (unit tests) there is none to take. */
const pageOrigin = globalThis.location?.origin ?? 'http://localhost';
const env = import.meta.env;

export const appConfig = validateBuildConfig({
  target: env.PARLEVO_BUILD_TARGET ?? 'browser',
  apiBasePath: '/api/v1',
  apiOrigin: env.PARLEVO_BUILD_API_ORIGIN ?? pageOrigin,
  siteOrigin: env.PARLEVO_BUILD_SITE_ORIGIN ?? pageOrigin,
  appVersion: version,
  wechatAppId: env.PARLEVO_BUILD_WECHAT_APP_ID ?? 'parlevo-local',
  // Without WeChat's own host, the local service plays its page.
  wechatOrigin: env.PARLEVO_BUILD_WECHAT_ORIGIN ?? `${pageOrigin}/wechat`,
  placeholderEmailSuffix: env.PARLEVO_BUILD_PLACEHOLDER_EMAIL_SUFFIX ?? '@phone.parlevo.local',
});
