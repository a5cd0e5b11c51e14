import { applyLiveSummaryPatch, emptyLiveSummary } from '../live/liveSummary';
import { hasTranscriptText, hasWarningCode, momentWarningCodes, waitForTranscript } from './momentDetail';
import type { GetMoments, SetMoments } from './momentsState';
import { without } from './shownMoments';
import type { SummaryFollower } from './stream';

export type GrowingMinutes = ReturnType<typeof growingMinutes>;

/** What is seen of minutes while they are being made: how far they are, their beginning, the words that they are made of. */
export function growingMinutes(set: SetMoments, get: GetMoments) {
  /** How many wait for a moment's minutes: its page and a button may do so at once. */
  let followerCounts = new Map<number, number>();

  const dropProgressiveSummary = (momentId: number) =>
    set(({ progressiveSummaries }) => ({ progressiveSummaries: without(progressiveSummaries, momentId) }));

  /** Shows that the moment's minutes are being made, until every such call has been ended. */
  function beginFollowing(momentId: number): () => void {
    const counts = followerCounts;
    counts.set(momentId, (counts.get(momentId) ?? 0) + 1);
    set(({ summaryJobs, progressiveSummaries }) => ({
      summaryJobs: { [momentId]: null, ...summaryJobs },
      progressiveSummaries: { [momentId]: emptyLiveSummary, ...progressiveSummaries },
    }));
    return () => {
      const left = (counts.get(momentId) ?? 1) - 1;
      counts.set(momentId, left);
      if (left === 0 && counts === followerCounts)
        set(({ summaryJobs }) => ({ summaryJobs: without(summaryJobs, momentId) }));
    };
  }

  function followerOf(momentId: number, signal: AbortSignal): SummaryFollower {
    return {
      signal,
      onProgress(view) {
        if (signal.aborted || !(momentId in get().summaryJobs)) return;
        set(({ summaryJobs }) => ({ summaryJobs: { ...summaryJobs, [momentId]: view } }));
      },
      onSummary(patch) {
        if (signal.aborted) return;
        const { progressiveSummaries } = get();
        const present = progressiveSummaries[momentId] ?? emptyLiveSummary;
        const changed = applyLiveSummaryPatch(present, patch);
        if (changed !== present)
          set({ progressiveSummaries: { ...progressiveSummaries, [momentId]: changed } });
      },
    };
  }

  /** Puts the transcript into the open moment as soon as the service has it. */
  async function showTranscriptWhenThere(momentId: number, signal: AbortSignal): Promise<void> {
    const isWanted = () => {
      const detail = get().currentDetail;
      return (
        detail?.moment.id === momentId &&
        !hasTranscriptText(detail) &&
        !hasWarningCode(detail.warnings, momentWarningCodes.INCLUDE_NOT_APPLICABLE)
      );
    };
    const found = await waitForTranscript(momentId, signal, isWanted).catch(() => undefined);
    if (!found || signal.aborted || !isWanted()) return;
    const detail = get().currentDetail!;
    const { transcript_text, editable_transcript, warnings } = found;
    if (hasTranscriptText(found)) {
      set({ currentDetail: { ...detail, transcript_text, editable_transcript, warnings } });
      return;
    }
    const includeCodes: string[] = Object.values(momentWarningCodes);
    const others = detail.warnings.filter(({ code }) => !includeCodes.includes(code));
    set({ currentDetail: { ...detail, warnings: [...others, ...warnings] } });
  }

  return {
    dropProgressiveSummary,
    beginFollowing,
    followerOf,
    showTranscriptWhenThere,
    reset: () => void (followerCounts = new Map()),
  };
}
