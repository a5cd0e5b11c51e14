// Markdown as one line of plain words, for headings, excerpts and lists of hundreds, where the renderer would be too slow.

/** Whoever wants one line shows less than that; the rest of a long text would only take time. */
const longestSource = 2000;

/** In this order, each on the whole text. */
const marks: [marked: RegExp, plain: string][] = [
  [/^(```|~~~)[^]*?\n\1.*$/gm, ''],
  // A line across the page, before its signs are taken for lists.
  [/^[ \t>]*([-*_])(?:[ \t]*\1){2,}[ \t]*$/gm, ''],
  // Quotes and lists, and the heading within them: the number of "## 1. Plan" is a word of it.
  [/^(?:[ \t]*(?:>|(?:[-*+]|\d+[.)])[ \t]))*[ \t]*(?:#{1,6}(?:[ \t]+|$))?/gm, ''],
  // Pictures first, since they may stand within links.
  [/!\[([^[\]]*)\]\([^)]*\)/g, '$1'],
  [/\[([^[\]]*)\]\([^)]*\)/g, '$1'],
  [/`+([^`]+)`+/g, '$1'],
  [/(\*\*|~~)(?=\S)(.*?\S)\1/g, '$2'],
  [/\*(?=\S)(.*?\S)\*/g, '$1'],
  // Not within a word, like snake_case.
  [/(^|[^\p{L}\p{N}_])(__?)(?=\S)(.*?\S)\2(?![\p{L}\p{N}_])/gmu, '$1$3'],
  [/\s+/g, ' '],
];

/** Behind a backslash a sign is no mark. Until all marks are gone, it waits among characters that no text uses. */
const escapedSign = /\\([!-/:-@[-`{-~])/g;
const waitingSign = /[\uE021-\uE07E]/g;
const shifted = (sign: string, by: number) => String.fromCharCode(sign.charCodeAt(0) + by);

export function plainTextOfMarkdown(text: string): string {
  const source = text.slice(0, longestSource).replace(escapedSign, (_, sign) => shifted(sign, 0xe000));
  return marks
    .reduce((rest, [marked, plain]) => rest.replace(marked, plain), source)
    .replace(waitingSign, (sign) => shifted(sign, -0xe000))
    .trim();
}

/** Line by line, for where the renderer isn't there. Nothing is cut. */
export function plainLinesOfMarkdown(text: string): string {
  const plain = (line: string) =>
    line.length > longestSource ? line : plainTextOfMarkdown(line.replace(/^\s*[-*+] /, '• '));
  return text.split('\n').map(plain).join('\n');
}
