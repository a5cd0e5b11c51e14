import { emptyLiveSummary, type LiveSummaryState } from '../../../recording/live/liveSummary';
import { useRecorderStore } from '../../../recording/recorder/recorderStore';

export function isEmptyLiveSummary({ markdown, blocks }: LiveSummaryState): boolean {
  return blocks.length === 0 && markdown.trim() === '';
}

/**
 * The notes to show while there are no minutes: the first that say something. They lead to no lines: those of the
 * recording are not those of the finished transcript.
 */
export function pickLiveSummary(
  progressive: LiveSummaryState | undefined,
  recorded?: LiveSummaryState,
  markdown?: string | null,
): LiveSummaryState | undefined {
  const kept = markdown?.trim() ? { ...emptyLiveSummary, markdown } : undefined;
  const chosen = [progressive, recorded, kept].find((notes) => notes && !isEmptyLiveSummary(notes));
  if (!chosen?.blocks.some(({ segment_ids }) => segment_ids.length > 0)) return chosen;
  return { ...chosen, blocks: chosen.blocks.map((block) => ({ ...block, segment_ids: [] })) };
}

/** What the recorder has written down of this moment, if it was the last one recorded. */
export function useRecordedNotes(momentId: number): LiveSummaryState | undefined {
  return useRecorderStore(({ lastSavedMomentId, activeMomentId, liveSummary }) =>
    (lastSavedMomentId ?? activeMomentId) === momentId ? liveSummary : undefined,
  );
}
