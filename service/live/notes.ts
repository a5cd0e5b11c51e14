// The notes that grow while people speak: one set for each recording, over all its sessions and over restarts of the service.
import { startLiveSummary, type LiveSummary, type LiveSummaryUpdate } from '../minutes/liveSummary';
import type { Moments } from '../moments/moment';
import { segmentOf } from '../runs/hearing';
import type { HeardLiveStore, LiveRecording } from './heardLive';
import type { LiveLine } from './timeline';

export interface Notes {
  /** Takes in a line that was just stored. Answers an update when it is worth one. */
  add(recording: LiveRecording, line: LiveLine): LiveSummaryUpdate | undefined;
  /** Everything once more, for a new session; nothing while there is nothing to show. */
  whole(recording: LiveRecording): LiveSummaryUpdate | undefined;
  forget(momentId: number): void;
}

export function createNotes(moments: Pick<Moments, 'find'>, heardLive: HeardLiveStore): Notes {
  const summaries = new Map<number, LiveSummary>();

  function keepRevision(momentId: number, update: LiveSummaryUpdate | undefined) {
    if (update) heardLive.setRevision(momentId, update.revision);
    return update;
  }

  function takeUp({ momentId }: LiveRecording): LiveSummaryUpdate | undefined {
    const summary = startLiveSummary({
      startedAt: new Date(moments.find(momentId)?.occurredAt ?? Date.now()),
      afterRevision: BigInt(heardLive.recording(momentId)?.revision ?? 0),
    });
    summaries.set(momentId, summary);
    const lines = heardLive.heard(momentId).lines.filter(({ isUnderstood }) => isUnderstood);
    return summary.hear(lines.map(segmentOf));
  }

  return {
    add(recording, line) {
      const summary = summaries.get(recording.momentId);
      return keepRevision(recording.momentId, summary ? summary.hear([segmentOf(line)]) : takeUp(recording));
    },
    whole(recording) {
      const summary = summaries.get(recording.momentId);
      return keepRevision(recording.momentId, summary ? summary.whole() : takeUp(recording));
    },
    forget: (momentId) => void summaries.delete(momentId),
  };
}
