import { routes } from '../../core/routes';

/** A first visit to the website begins with what the product is. Any other address asks for a page of the app. */
export function signedOutRedirectPath(path: string, query: string, shellBuild: boolean): string {
  return !shellBuild && path === routes.home && query === '' ? routes.info : routes.login;
}
