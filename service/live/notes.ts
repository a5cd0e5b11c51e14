// The notes that grow while people speak: one set for each recording, over all its sessions and over restarts of the service.
import { startLiveSummary, type LiveSummary, type LiveSummaryUpdate } from '../minutes/liveSummary';
import { startLiveNotes, type KeptNotes } from '../minutes/model/liveNotes';
import type { Moments } from '../moments/moment';
import type { Service } from '../pieces';
import { segmentOf } from '../runs/hearing';
import type { HeardLiveStore, LiveRecording } from './heardLive';
import type { LiveLine } from './timeline';

/**
 * Keeps a running summary for each recording in memory and its last revision in the database. Each
 * line goes to the summary of its recording; when there is none yet, one is built from the stored
 * lines, so a restart loses nothing. With a language model, notes also arrive later through the
 * `tell` callback and are stored together with their revision. When the model fails, a summary
 * without it takes over under the same recording.
 */
export interface Notes {
  /** Takes in a line that was just stored. Answers an update when it is worth one. */
  add(recording: LiveRecording, line: LiveLine): LiveSummaryUpdate | undefined;
  /** Everything once more, for a new session; nothing while there is nothing to show. */
  whole(recording: LiveRecording): LiveSummaryUpdate | undefined;
  forget(momentId: number): void;
  /** Writes nothing more, since the service ends. */
  end(): void;
}

interface NotesTools {
  moments: Pick<Moments, 'find'>;
  heardLive: HeardLiveStore;
}

type Summary = Pick<LiveSummary, 'hear' | 'whole'>;

/** `tell` gets the updates that a language model has written meanwhile. */
export function createNotes(
  { database, mind }: Pick<Service, 'database' | 'mind'>,
  { moments, heardLive }: NotesTools,
  tell: (momentId: number, update: LiveSummaryUpdate) => void,
): Notes {
  database.tables('live notes', [
    `CREATE TABLE live_notes (
       moment_id INTEGER PRIMARY KEY REFERENCES live_recordings ON DELETE CASCADE,
       notes TEXT NOT NULL
     ) STRICT`,
  ]);
  const keptNotes = database
    .prepare<[number], string>('SELECT notes FROM live_notes WHERE moment_id = ?')
    .pluck();
  // One row for each recording: newer notes replace the older ones.
  const keepNotes = database.prepare('INSERT OR REPLACE INTO live_notes VALUES (?, ?)');
  const summaries = new Map<number, Summary>();
  const writing = new Map<number, AbortController>();

  // Stores the revision of whatever is about to be told and hands the update through. `takeUp`
  // continues from that number, so revisions don't start over after a restart.
  function keepRevision(momentId: number, update: LiveSummaryUpdate | undefined) {
    if (update) heardLive.setRevision(momentId, update.revision);
    return update;
  }

  // Builds the summary from the stored lines, leaving out those that weren't understood.
  // `withModel` is false only after the model has failed, which keeps `failed` from starting it
  // again.
  function takeUp(momentId: number, withModel: boolean): LiveSummaryUpdate | undefined {
    const afterRevision = BigInt(heardLive.recording(momentId)?.revision ?? 0);
    const lines = heardLive.heard(momentId).lines.filter(({ isUnderstood }) => isUnderstood);
    if (!mind || !withModel) {
      const startedAt = new Date(moments.find(momentId)?.occurredAt ?? Date.now());
      const summary = startLiveSummary({ startedAt, afterRevision });
      summaries.set(momentId, summary);
      return summary.hear(lines.map(segmentOf));
    }
    const json = keptNotes.get(momentId);
    const kept = json ? (JSON.parse(json) as KeptNotes) : undefined;
    const controller = new AbortController();
    writing.set(momentId, controller);
    const summary = startLiveNotes(mind, { afterRevision, kept }, controller.signal, {
      noted: database.transaction((update, notes) => {
        keepNotes.run(momentId, JSON.stringify(notes));
        tell(momentId, keepRevision(momentId, update)!);
      }),
      failed(reason) {
        mind.doWithout(reason);
        // This replaces the entry in `summaries`, so later lines go to the summary without a
        // model. It hears all lines anew, since the kept notes serve the model only.
        const update = database.transaction(() => keepRevision(momentId, takeUp(momentId, false)))();
        if (update) tell(momentId, update);
      },
    });
    summaries.set(momentId, summary);
    // Only lines after the last one in the kept notes are heard: if that is at index 4 of 6, the
    // slice starts at 5. Without kept notes `findIndex` gives -1, and the slice starts at 0 with
    // all lines.
    summary.hear(
      lines.slice(lines.findIndex(({ segmentId }) => segmentId === kept?.lastSegmentId) + 1).map(segmentOf),
    );
    return summary.whole();
  }

  function forget(momentId: number): void {
    writing.get(momentId)?.abort();
    writing.delete(momentId);
    summaries.delete(momentId);
  }

  return {
    add({ momentId }, line) {
      const summary = summaries.get(momentId);
      // The line is already stored, so `takeUp` finds it there; hearing it here as well would
      // count it twice.
      return keepRevision(momentId, summary ? summary.hear([segmentOf(line)]) : takeUp(momentId, true));
    },
    whole({ momentId }) {
      const summary = summaries.get(momentId);
      return keepRevision(momentId, summary ? summary.whole() : takeUp(momentId, true));
    },
    forget,
    end() {
      // Deleting the current key while iterating over a `Map` is allowed and skips no other.
      for (const momentId of writing.keys()) forget(momentId);
    },
  };
}
