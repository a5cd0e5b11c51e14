// What a row of the timeline says about its moment.
import type { MomentRecord } from '../../../api/records/moment';
import { i18n } from '../../../core/language/i18n';

const longestSource = 2000;
const longestPreview = 400;

export function momentTime({ occurred_at, created_at }: MomentRecord): Date {
  return new Date(occurred_at || created_at);
}

export function momentDisplayTitle({ id, title }: MomentRecord, aiTitles: Record<number, string>): string {
  return aiTitles[id]?.trim() || title;
}

/**
 * In this order, each on the whole text. A preview is the beginning of a longer text, and a list shows hundreds: what the
 * full Markdown renderer would make of it isn't needed here.
 */
const markdownMarks: [marks: RegExp, text: string][] = [
  [/```[^]*?```/g, ' '],
  [/!\[([^\]]*)\]\([^)]*\)/g, '$1'],
  [/\[([^\]]*)\]\([^)]*\)/g, '$1'],
  [/^\s{0,3}#{1,6}\s+/gm, ''],
  [/^\s{0,3}>\s?/gm, ''],
  [/^\s{0,3}[-*+]\s+/gm, ''],
  [/^\s{0,3}\d+[.)]\s+/gm, ''],
  [/^\s{0,3}([-*_])\s*(?:\1\s*){2,}$/gm, ' '],
  [/`([^`]+)`/g, '$1'],
  [/\*\*\*([^*]+)\*\*\*/g, '$1'],
  [/\*\*([^*]+)\*\*/g, '$1'],
  [/\*([^*]+)\*/g, '$1'],
  [/~~([^~]+)~~/g, '$1'],
  [/(^|\s)__([^_]+)__(?=\s|$)/g, '$1$2'],
  [/(^|\s)_([^_]+)_(?=\s|$)/g, '$1$2'],
];

/** The beginning of the summary, of what was heard, or how far the summary is; empty when there is nothing to say. */
export function momentPreviewText({
  summary,
  transcript_preview,
  status,
  processing_error: problem,
}: Pick<MomentRecord, 'summary' | 'transcript_preview' | 'status' | 'processing_error'>): string {
  // Where a new try would help nobody, the reason says more than the offer of one.
  const reason = status === 'failed' && problem?.retryable === false && problem.message;
  const source =
    summary?.trim() || transcript_preview?.trim() || reason || i18n.t(`moment.preview.${status}`);
  return markdownMarks
    .reduce((text, [marks, plain]) => text.replace(marks, plain), source.slice(0, longestSource))
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, longestPreview)
    .replace(/[\uD800-\uDBFF]$/, '');
}
