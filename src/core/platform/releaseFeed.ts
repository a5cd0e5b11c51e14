// The latest release of each client, as the service publishes it. Open to everyone, so the request carries no token.
import { apiBaseUrl, siteOrigin } from '../config/accessors';
import { safeHref } from '../util/safeHref';

type ReleasePlatform = 'android' | 'android-webbundle' | 'windows-x64';

export interface Release {
  version: string;
  /** Where to get it; absolute. */
  url: string;
}

/** None when there is no release, or none that can be used. Never fails. */
export async function fetchLatestRelease(platform: ReleasePlatform): Promise<Release | undefined> {
  try {
    const response = await fetch(`${apiBaseUrl()}/app/releases/latest?platform=${platform}`);
    if (!response.ok) return undefined;
    const { version, url } = (await response.json()) as { version?: unknown; url?: unknown };
    // The address becomes a link and a source to install from.
    const address = typeof url === 'string' ? safeHref(url) : undefined;
    if (typeof version !== 'string' || !version || !address || address.startsWith('//')) return undefined;
    return { version, url: onSite(address) };
  } catch {
    return undefined;
  }
}

/** A path of the site made absolute: the app in a native shell runs elsewhere. */
export function onSite(address: string): string {
  return address.startsWith('/') ? siteOrigin() + address : address;
}
