// What the frame knows of the app's pages: the four main ones, the titles, and where "back" leads.
import type { ParseKeys } from 'i18next';
import { List, MessageSquareText, UserRound } from 'lucide-react';
import type { ComponentType } from 'react';
import { matchPath } from 'react-router';
import { routes } from '../../core/routes';
import type { NavItemKey } from '../../core/ui/SkinSlot';
import { MicIcon } from './MicIcon';

export interface NavItem {
  key: NavItemKey;
  path: string;
  labelKey: ParseKeys;
  Icon: ComponentType<{ size: number }>;
}

export const navItems: readonly NavItem[] = [
  { key: 'record', path: routes.record, labelKey: 'nav.record', Icon: MicIcon },
  { key: 'timeline', path: routes.timeline, labelKey: 'nav.timeline', Icon: List },
  { key: 'chat', path: routes.chat, labelKey: 'nav.chat', Icon: MessageSquareText },
  { key: 'profile', path: routes.profile, labelKey: 'nav.profile', Icon: UserRound },
];

/** The bottom bar belongs to the main pages themselves; what lies below them has a way back instead. */
export function isTabPath(path: string): boolean {
  return navItems.some((item) => item.path === path);
}

/** The page itself or one below it; "/" would be above everything, so it counts alone. */
export function isWithin(pagePath: string, path: string): boolean {
  return matchPath({ path: pagePath, end: pagePath === routes.home }, path) !== null;
}

interface RouteHeading {
  pattern: string;
  titleKey: ParseKeys;
  /** The same in every language. */
  code: string;
}

const routeHeadings: readonly RouteHeading[] = [
  { pattern: routes.record, titleKey: 'nav.record', code: 'INPUT / READY' },
  { pattern: routes.timeline, titleKey: 'nav.timeline', code: 'MOMENTS' },
  { pattern: routes.moment(':id'), titleKey: 'topbar.detail', code: 'MOMENT' },
  { pattern: routes.chat, titleKey: 'nav.chat', code: 'PROFILE / CHAT' },
  { pattern: routes.profile, titleKey: 'nav.profile', code: 'PROFILE / PRIVATE' },
  { pattern: routes.suggestions, titleKey: 'topbar.suggestions', code: 'PROFILE / HINTS' },
  { pattern: routes.settings, titleKey: 'settings.title', code: 'SETTINGS / USER' },
  { pattern: routes.admin, titleKey: 'topbar.admin', code: 'ADMIN / SECURE' },
];

/** None for the conference pages, which go by the product's name. */
export function routeHeading(path: string): RouteHeading | undefined {
  return routeHeadings.find(({ pattern }) => isWithin(pattern, path));
}

export interface BackTarget {
  path: string;
  /** One step back in the history is better, if there is one. */
  preferHistory: boolean;
}

export function backTarget(path: string): BackTarget | undefined {
  if (matchPath(routes.moment(':id'), path)) return { path: routes.timeline, preferHistory: false };
  if (path === routes.settings || path === routes.suggestions)
    return { path: routes.profile, preferHistory: false };
  const belowConference: string = `${routes.conference(':slug')}/:page/*`;
  const slug = matchPath(belowConference, path)?.params.slug;
  return slug ? { path: routes.conference(slug), preferHistory: true } : undefined;
}

/** A page with another key is created anew. The conference list leads on to a conference: one page to the user. */
export function routeKey(path: string): string {
  const isListOrConference = matchPath(`${routes.conferences}/:slug?`, path) !== null;
  return isListOrConference ? routes.conferences : path;
}
