// The rows of the download page: what there is for this device first.
import type { TFunction } from 'i18next';
import { formatSize } from '../../../core/language/numbers';
import { onSite, type Release } from '../../../core/platform/releaseFeed';
import { isNewerVersion } from '../../../core/platform/version';
import { routes } from '../../../core/routes';
import type { Build, DesktopBuild, DesktopSystem, DownloadManifest } from './manifest';

/**
 * With neither `url` nor `to`, the client can't be had yet, and `action` is then only a word to
 * read.
 */
export interface DownloadEntry {
  key: string;
  icon: 'apple' | 'phone' | 'monitor' | 'globe';
  name: string;
  /** Version and size, or what to know before. */
  note?: string;
  url?: string;
  /** A page of the app. */
  to?: string;
  action: string;
  opensElsewhere?: boolean;
  isForThisDevice?: boolean;
}

/**
 * A missing release leaves the manifest's build as it is.
 */
export interface LiveReleases {
  android?: Release;
  windows?: Release;
}

interface Visitor {
  userAgent: string;
  authed: boolean;
}

/**
 * Builds phones and computers separately, fills the gaps among the computers, then moves the
 * visitor's own rows to the front. The web row is added last and so stays at the end for everyone.
 */
export function buildDownloadEntries(
  { ios, android, macos, desktop }: DownloadManifest,
  live: LiveReleases,
  t: TFunction,
  { userAgent, authed }: Visitor,
): DownloadEntry[] {
  const system = detectDesktopSystem(userAgent);
  const soon = t('download.soon');
  const beta = (key: 'ios' | 'macos', url: string): DownloadEntry => ({
    key,
    icon: key === 'ios' ? 'apple' : 'monitor',
    name: t(`download.platform.${key}`),
    note: t('download.iosHint'),
    url,
    action: t('download.iosCta'),
    opensElsewhere: true,
    isForThisDevice: key === system,
  });
  // The cast only satisfies the typed translation keys; an architecture without a translation is
  // shown under its own name.
  const desktopName = ({ os, arch }: DesktopBuild) =>
    os === 'macos'
      ? `${t('download.platform.macos')} · ${t(`download.macArch.${arch as 'arm64'}`, { defaultValue: arch })}`
      : t(`download.platform.${os}`);

  const phones: DownloadEntry[] = [
    ios
      ? beta('ios', ios.testflightUrl)
      : { key: 'ios', icon: 'apple', name: t('download.platform.ios'), action: soon },
    {
      key: 'android',
      icon: 'phone',
      name: t('download.platform.android'),
      ...(android ? { ...newest(android, live.android), action: t('download.cta') } : { action: soon }),
    },
  ];
  // A macOS beta takes the place of all macOS builds in `desktop`, so a Mac is not offered both.
  const computers: DownloadEntry[] = [
    ...(macos ? [beta('macos', macos.testflightUrl)] : []),
    ...desktop
      .filter(({ os }) => os !== 'macos' || !macos)
      .map((build): DownloadEntry => ({
        key: `${build.os}-${build.arch}`,
        icon: 'monitor',
        name: desktopName(build),
        ...newest(build, build.os === 'windows' ? live.windows : undefined),
        action: t('download.cta'),
        isForThisDevice: build.os === system,
      })),
  ];
  // Has to come before the next step: the row added there would make the list non-empty, and this
  // one would be left out.
  if (computers.length === 0)
    computers.push({
      key: 'desktop-none',
      icon: 'monitor',
      name: t('download.platform.desktop'),
      action: soon,
    });
  // A visitor on Linux, with only a Windows build on offer, gets `linux-soon` at the top instead
  // of no row for the device.
  if (system && !computers.some(({ isForThisDevice }) => isForThisDevice))
    computers.unshift({
      key: `${system}-soon`,
      icon: 'monitor',
      name: t(`download.platform.${system}`),
      action: soon,
      isForThisDevice: true,
    });

  // Two filters keep the order within each group. Phone rows are never marked, since the detected
  // system is a desktop one or undefined.
  const rows = [...phones, ...computers];
  return [
    ...rows.filter(({ isForThisDevice }) => isForThisDevice),
    ...rows.filter(({ isForThisDevice }) => !isForThisDevice),
    {
      key: 'web',
      icon: 'globe',
      name: t('download.platform.web'),
      note: t('download.webHint'),
      to: authed ? routes.home : routes.login,
      action: t('download.webCta'),
    },
  ];
}

/** The service may know of a release that is newer than the manifest. */
function newest(build: Build, live: Release | undefined): Pick<DownloadEntry, 'note' | 'url'> {
  // Only a strictly newer release wins, and its note has no size, because the size at hand is that
  // of the manifest's build.
  if (live && isNewerVersion(live.version, build.version)) return { note: `v${live.version}`, url: live.url };
  const size = formatSize(build.sizeBytes / 1024 ** 2, 'MB');
  return { note: `v${build.version} · ${size}`, url: onSite(build.url) };
}

/** An iPad calls itself a Mac, but no Mac can be touched with several fingers. */
export function readUserAgent({ userAgent, maxTouchPoints }: Navigator): string {
  // The added word makes both checks below see a tablet: the system becomes undefined and
  // `isMobile` true.
  return /macintosh/i.test(userAgent) && maxTouchPoints > 1 ? `${userAgent} iPad` : userAgent;
}

export function detectDesktopSystem(userAgent: string): DesktopSystem | undefined {
  // In this order: phones name a desktop system as well.
  if (/windows|win32|win64/i.test(userAgent)) return 'windows';
  // Android browsers name Linux and iPhones name Mac OS X, so this has to stand before both of
  // those checks.
  if (/iphone|ipad|ipod|android/i.test(userAgent)) return undefined;
  if (/macintosh|mac os x/i.test(userAgent)) return 'macos';
  return /linux|x11/i.test(userAgent) ? 'linux' : undefined;
}

/**
 * Not the opposite of having a desktop system: an unknown browser has none and still isn't mobile.
 */
export function isMobile(userAgent: string): boolean {
  return /android|iphone|ipad|ipod|harmonyos|mobile/i.test(userAgent);
}
