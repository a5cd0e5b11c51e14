// What a row of the timeline says about its moment.
import type { MomentRecord } from '../../../api/records/moment';
import { i18n } from '../../../core/language/i18n';
import { plainTextOfMarkdown } from '../../../core/util/plainMarkdown';
import { cutUnits } from '../../../core/util/text';

const longestPreview = 400;

/**
 * The beginning of the summary, of what was heard, or how far the summary is; empty when there is nothing to say.
 * @param passage the words that somebody looked for, which say more
 */
export function momentPreviewText(
  {
    summary,
    transcript_preview,
    status,
    processing_error: problem,
  }: Pick<MomentRecord, 'summary' | 'transcript_preview' | 'status' | 'processing_error'>,
  passage = '',
): string {
  // Where a new try would help nobody, the reason says more than the offer of one.
  const reason = status === 'failed' && problem?.retryable === false && problem.message;
  const source =
    passage || summary?.trim() || transcript_preview?.trim() || reason || i18n.t(`moment.preview.${status}`);
  return cutUnits(plainTextOfMarkdown(source), longestPreview);
}

/** What a search has found, unless it stands in the summary: the moment opens there. */
export function saidIn({ summary = '' }: MomentRecord, passage: string): string {
  const words = passage.replace(/^… |…$/g, '');
  return summary.includes(words) ? '' : words;
}
