import { routes } from '../routes';

/** The path of the page; empty outside a page. */
export function currentPagePath(withQuery = false): string {
  const { pathname = '', search = '' } = globalThis.location ?? {};
  // There the query is the one-time code of a sign-in under way, which no report may carry.
  return withQuery && pathname !== routes.authCallback ? pathname + search : pathname;
}
