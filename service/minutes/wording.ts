// How words are shown: as a heading, and in the room that there is.

export function capitalised(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

export function clip(text: string, length: number): string {
  if (text.length <= length) return text;
  const cut = text.slice(0, length);
  const lastBreak = Math.max(cut.lastIndexOf(' '), cut.lastIndexOf('，'));
  return `${(lastBreak > length / 2 ? cut.slice(0, lastBreak) : cut).replace(/[\uD800-\uDBFF]$/, '')}…`;
}
