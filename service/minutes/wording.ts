// How words are shown: as a heading, in the room that there is, and inside of Markdown.

export function capitalised(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** As a title has it. */
export function withoutStop(text: string): string {
  return text.replace(/(?<![.。])[.。]$/, '');
}

/** In Latin letters: a Chinese character says as much as three. */
export function lengthOf(text: string): number {
  return text.length + 2 * (text.match(/\p{Script=Han}/gu)?.length ?? 0);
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

/** The words themselves again. */
export function unescaped(markdown: string): string {
  return markdown.replace(/\\([\\`*_[\]<>#|~.)])/g, '$1');
}
