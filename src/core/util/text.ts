// Text by whole characters: an emoji takes two places in a string, and half of one shows as a broken sign.

/** The text, unless it is blank. */
export function textOrFallback(text: string | null | undefined, fallback: string): string {
  return text?.trim() ? text : fallback;
}

export function characterCount(text: string): number {
  return Array.from(text).length;
}

/** The first characters of the text, at most as many as given; `ending` follows only what was cut. */
export function cutText(text: string, maxCharacters: number, ending = ''): string {
  // No text has more characters than places, so most need no counting.
  if (text.length <= maxCharacters) return text;
  const characters = Array.from(text);
  return characters.length <= maxCharacters ? text : characters.slice(0, maxCharacters).join('') + ending;
}

/** As a form field cuts it, by places, but never through the middle of a character. */
export function cutUnits(text: string, length: number): string {
  return text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
}

/** The first visible character, for initials; empty for blank text. */
export function firstCharacter(text: string): string {
  return cutText(text.trim(), 1);
}

/** The same for names that differ only in capitals, full-width letters or the space around them. */
export function comparableName(name: string): string {
  return name.trim().normalize('NFKC').toLocaleLowerCase();
}
