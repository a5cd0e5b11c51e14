// From an item of the minutes to the words that it came from: where to look, and which line it is.
import type { SourceReferenceRecord } from '../../api/records/summaryDocument';

export type SourceJumpTarget = { kind: 'segment'; segment_id: string } | { kind: 'quote'; text: string };

/** In UTF-16 units of normalised text. Fewer match anywhere; more fail over one corrected word. */
const shortestQuote = 6;
const longestPrefix = 40;
/** Many sentences begin with "I think we": of a line that was corrected, so much of the beginning has to be left. */
const leastShare = 0.5;

function normalizeQuote(text: string): string {
  return text.replace(/\s+/g, '').toLowerCase();
}

/** In order of preference: a line by its id first, then by its words. */
export function jumpTargetsOf(sources: readonly SourceReferenceRecord[]): SourceJumpTarget[] {
  const segments = new Map<string, SourceJumpTarget>();
  const quotes = new Map<string, SourceJumpTarget>();
  for (const { text, locator } of sources) {
    if (locator?.kind === 'transcript' && locator.segment_id && !segments.has(locator.segment_id)) {
      segments.set(locator.segment_id, { kind: 'segment', segment_id: locator.segment_id });
    }
    const words = normalizeQuote(text);
    if (words.length >= shortestQuote && !quotes.has(words)) quotes.set(words, { kind: 'quote', text });
  }
  return [...segments.values(), ...quotes.values()];
}

/** The line that holds the longest beginning of the quote; -1 when none holds enough to be the same words. */
export function matchQuoteLine(lines: readonly string[], quote: string): number {
  return matchNormalized(lines.map(normalizeQuote), quote);
}

function matchNormalized(lines: readonly string[], quote: string): number {
  const words = normalizeQuote(quote);
  const longest = Math.min(words.length, longestPrefix);
  const shortest = Math.max(shortestQuote, Math.ceil(longest * leastShare));
  for (let length = longest; length >= shortest; length--) {
    const prefix = words.slice(0, length);
    const index = lines.findIndex((line) => line.includes(prefix));
    if (index >= 0) return index;
  }
  return -1;
}

/** Searches the whole page, whichever view shows the transcript. */
export function findJumpTarget(targets: readonly SourceJumpTarget[]): HTMLElement | undefined {
  for (const target of targets) {
    if (target.kind !== 'segment') continue;
    const line = document.querySelector<HTMLElement>(`[data-segment-id="${CSS.escape(target.segment_id)}"]`);
    if (line) return line;
  }
  const elements = [...document.querySelectorAll<HTMLElement>('[data-transcript-line]')];
  const lines = elements.map(({ textContent }) => normalizeQuote(textContent));
  for (const target of targets) {
    const line = target.kind === 'quote' && elements[matchNormalized(lines, target.text)];
    if (line) return line;
  }
  return undefined;
}
