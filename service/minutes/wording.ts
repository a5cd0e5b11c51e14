// How words are shown: as a heading, in the room that there is, and inside of Markdown.

export function capitalised(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

export function clip(text: string, length: number): string {
  if (text.length <= length) return text;
  const cut = text.slice(0, length);
  const lastBreak = Math.max(cut.lastIndexOf(' '), cut.lastIndexOf('，'));
  return `${(lastBreak > length / 2 ? cut.slice(0, lastBreak) : cut).replace(/[\uD800-\uDBFF]$/, '')}…`;
}

/** Somebody's words are no Markdown. */
export function escaped(text: string): string {
  return text.replace(/[\\`*_[\]<>#|~]/g, '\\$&').replace(/^(\d+)([.)])(?=\s|$)/, '$1\\$2');
}
