import { publicSiteOrigin } from '../../../core/config/accessors';
import { routes } from '../../../core/routes';

/** On the site that everybody can reach, also when it is a shell that shares. */
export function shareLinkUrl(token: string): string {
  return new URL(publicSiteOrigin()).origin + routes.share(encodeURIComponent(token));
}
