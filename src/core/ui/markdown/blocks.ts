/** What is defined here, or goes on over empty lines, concerns text far from it. */
const reachesFar = /^ {0,3}(?:\[[^\]\n]+\]:|<(?:[!?]|pre|script|style|textarea))/im;
/** Three or more signs begin a stretch of code, and as many end it. */
const fence = /^\s*(?:(`{3,})[^`]*|(~{3,}).*)$/;
/** Goes on with what stands above the empty line, or could. */
const continues = /^(?:\s|[-+*]\s|\d{1,9}[.)]\s|$)/;

/**
 * Cuts a Markdown text into parts that read the same alone. While a long text is being written, only its last part changes,
 * and only that has to be read again.
 */
export function blocksOf(text: string): string[] {
  if (reachesFar.test(text)) return [text];
  const blocks: string[] = [];
  let start = 0;
  let position = 0;
  let openFence = '';
  let isAfterEmptyLine = false;
  for (const line of text.split('\n')) {
    if (isAfterEmptyLine && !openFence && !continues.test(line)) {
      blocks.push(text.slice(start, position));
      start = position;
    }
    const [, ticks, tildes] = fence.exec(line) ?? [];
    const signs = ticks ?? tildes ?? '';
    if (!openFence) openFence = signs;
    else if (signs.startsWith(openFence) && line.trim() === signs) openFence = '';
    isAfterEmptyLine = !line.trim();
    position += line.length + 1;
  }
  return [...blocks, text.slice(start)];
}
