// Addresses that come from outside (the service, other users, release feeds) before they become a link or are opened.
import { parseUrl } from './parseUrl';

interface SafeHrefOptions {
  /** Accept `mailto:` as well. */
  mail?: boolean;
}

/**
 * The address when it is http(s) or a path on this site ("/…"); otherwise nothing, so that
 * `href={safeHref(address)}` leaves a script address without effect.
 */
export function safeHref(
  address: string | null | undefined,
  { mail = false }: SafeHrefOptions = {},
): string | undefined {
  const text = address?.trim();
  if (!text) return undefined;
  if (text.startsWith('/')) return text;
  // Parsed as the browser will: it drops tabs and line breaks, so "java\nscript:" is a script address too.
  const scheme = parseUrl(text)?.protocol;
  return scheme === 'https:' || scheme === 'http:' || (mail && scheme === 'mailto:') ? text : undefined;
}
