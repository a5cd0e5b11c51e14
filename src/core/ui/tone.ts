/** The class that tints something with a colour of its own; the same text always gets the same one of the eight. */
export function toneClassForName(text: string): string {
  let hash = 0;
  for (let index = 0; index < text.length; index++) {
    hash = (Math.imul(hash, 31) + text.charCodeAt(index)) >>> 0;
  }
  return `pv-tone--c${(hash % 8) + 1}`;
}
