// What the frame makes of the pages' rows: the entries of its navigation, and where "back" leads.
import { matchPath } from 'react-router';
import { pagePaths, type PageName } from '../../core/routes';
import type { NavItemKey } from '../../core/ui/SkinSlot';
import { pages, type MainPage, type Page } from '../router/pages';

/** The main pages, in the order of their rows. */
export const navItems = (Object.keys(pages) as PageName[]).filter((name): name is NavItemKey =>
  isMainPage(pages[name]),
);

/** On narrow screens only these have the navigation. */
export function isMainPage(page: Page | undefined): page is MainPage {
  return page !== undefined && 'Icon' in page;
}

export interface BackTarget {
  path: string;
  /** One step back in the history is better, if there is one. */
  preferHistory: boolean;
}

export function backTarget({ above, shell }: Page, path: string): BackTarget | undefined {
  if (!above) return undefined;
  const pattern = pagePaths[above];
  // A conference is named by the beginning of its pages' addresses.
  const beginning = matchPath({ path: pattern, end: false }, path);
  return { path: beginning?.pathname ?? pattern, preferHistory: shell === 'conference' };
}

/** A page with another key is created anew. The conference list leads on to a conference: one page to the user. */
export function pageKey(page: Page | undefined, path: string): string {
  return page === pages.conference ? pagePaths.conferences : path;
}
