// What the rest of the client reads of its configuration. Inside the desktop shell some values are the shell's.
import { desktopBridge } from '../platform/desktopBridge';
import { appConfig } from './buildConfig';

/** For example "https://parlevo.example/api/v1". */
export function apiBaseUrl(): string {
  return appConfig.apiOrigin + appConfig.apiBasePath;
}

/** The same, as the information and settings pages show it. */
export const displayedApiBaseUrl = apiBaseUrl;

export function siteOrigin(): string {
  return appConfig.siteOrigin;
}

/** Where share links lead. */
export function publicSiteOrigin(): string {
  return desktopBridge()?.publicSiteOrigin || appConfig.siteOrigin;
}

export function appVersion(): string {
  return desktopBridge()?.appVersion || appConfig.appVersion;
}

export function isBrowserBuild(): boolean {
  return appConfig.target === 'browser';
}

/** WeChat's page can lead back to a website, not to a shell's bundle. */
export const canUseWebOAuth = isBrowserBuild;

export function isShellBuild(): boolean {
  return appConfig.target === 'shell';
}
