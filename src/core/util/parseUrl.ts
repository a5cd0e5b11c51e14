/** The absolute address as the browser reads it; nothing when it is none. (`URL.canParse` is missing in Safari 16.) */
export function parseUrl(text: string): URL | undefined {
  try {
    return new URL(text);
  } catch {
    return undefined;
  }
}
