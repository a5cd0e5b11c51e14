// What a run leaves behind: the words of its moment, their minutes, or why there are none.
import { create } from '@bufbuild/protobuf';
import { timestampNow } from '@bufbuild/protobuf/wkt';
import { MomentStatus } from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  RunProgressDetail,
  RunProgressSchema,
  RunStage,
  RunStatus,
} from '../../src/schema/gen/summary/v1/run_pb';
import {
  TranscriptSegmentOrigin,
  type TranscriptSegment,
} from '../../src/schema/gen/summary/v1/transcript_pb';
import { toFailure } from '../core/failures';
import { translatedMessage } from '../core/translations';
import type { Live } from '../live/live';
import type { Memory } from '../memory/memory';
import type { Moment, Moments } from '../moments/moment';
import type { Service } from '../pieces';
import type { Reading } from '../reading/read';
import type { HeardMoment } from './hearing';
import { callByName } from './naming';
import type { Reporter } from './progress';
import type { RunStore, StoredRun } from './runs';

interface ResultTools {
  runs: RunStore;
  moments: Moments;
  memory: Memory;
  live: Pick<Live, 'forget'>;
  publish: Reporter['publish'];
}

export function createResults(
  { database, routes }: Service,
  { runs, moments, memory, live, publish }: ResultTools,
) {
  /** By somebody, and not by the recorder or by earlier minutes. */
  function isChosenTitle({ id, title }: Moment): boolean {
    return !isDefaultTitle(title) && title !== runs.documentOf(id)?.document.title;
  }

  /** With the names that speakers got while the recording was being heard. */
  const knownWords = database.transaction((momentId: number): TranscriptSegment[] | undefined => {
    const segments = runs.transcripts.whole(momentId)?.segments;
    // Heard again since it was named, a voice may have another number.
    const recognised = new Set(segments?.map(({ speaker }) => speaker?.voiceprint?.featureId));
    const missed = memory.voices.namedIn(momentId).filter(({ featureId }) => !recognised.has(featureId));
    return callByName({ runs, moments }, momentId, missed) ?? segments;
  });

  /** Right away: people read the transcript while the minutes are being written. */
  const keepTranscript = database.transaction(
    ({ momentId }: StoredRun, { segments: heard, isWhole }: HeardMoment, soundMs: number) => {
      // Somebody may have corrected what there was before the rest of the recording had come.
      const isCorrected = moments.find(momentId)?.transcriptUserEdited ?? false;
      const corrected = isCorrected ? runs.transcripts.whole(momentId)!.segments : [];
      const all = addRest(corrected, heard);
      const { revision } = runs.transcripts.keep(momentId, all, isCorrected);
      moments.change(momentId, {
        transcriptRevision: Number(revision),
        durationSec: moments.find(momentId)?.durationSec || Math.round(soundMs / 1000),
      });
      if (isWhole) live.forget(momentId);
      return knownWords(momentId)!;
    },
  );

  const finish = database.transaction((run: StoredRun, { minutes, notes, learnt }: Reading): void => {
    const { document, summary, title, suggestions } = minutes;
    const before = moments.find(run.momentId);
    if (!before) return;
    const keepsTitle = !title || isChosenTitle(before);
    const liveSummary = notes?.blocks.upserts.map(({ markdown }) => markdown) ?? [];
    runs.keepMinutes(run.id, document, liveSummary.join('\n\n'));
    runs.change(run.id, {
      status: RunStatus.COMPLETED,
      finishedAt: timestampNow(),
      title: document.title,
      documentRevision: document.revision,
      transcriptRevision: BigInt(before.transcriptRevision),
      transcriptUserEdited: before.transcriptUserEdited,
      progress: create(RunProgressSchema, {
        stage: RunStage.COMPLETED,
        detail: RunProgressDetail.COMPLETED,
        percent: 100,
      }),
    });
    const moment = moments.change(run.momentId, {
      status: MomentStatus.DONE,
      summary,
      title: keepsTitle ? before.title : title,
    });
    const { id, userId, occurredAt } = moment;
    memory.proposeFrom({ id, userId, occurredAt: new Date(occurredAt) }, learnt, suggestions);
    // Last: whoever hears of it finds everything in its place.
    publish(moment.id, { case: 'completed', value: { detail: moments.detailOf(moment) } });
  });

  const fail = database.transaction((run: StoredRun, cause: unknown): void => {
    // The id of the run leads from what the user sees to what was printed.
    const traceId = run.id.replaceAll('-', '');
    const failure = toFailure(cause, `A run failed, trace ${traceId}`);
    const userId = moments.find(run.momentId)?.userId ?? 0;
    const error = translatedMessage(failure, traceId, routes.languagesOf(userId));
    const { code, retryable, metadata } = error;
    runs.change(run.id, { status: RunStatus.FAILED, finishedAt: timestampNow(), error });
    // A new try that fails takes nothing away from what an earlier one made.
    const earlier = runs.documentOf(run.momentId)?.document;
    moments.change(
      run.momentId,
      earlier
        ? { status: MomentStatus.DONE, summaryRunId: earlier.documentId }
        : {
            status: MomentStatus.FAILED,
            // In English: it is translated anew for whoever reads it later.
            processingError: { code, message: failure.message, retryable, traceId, metadata },
          },
    );
    publish(run.momentId, { case: 'failed', value: { error } });
  });

  return { isChosenTitle, knownWords, keepTranscript, finish, fail };
}

/** What was corrected stays; after it comes what was heard since. The last sentence may have been heard again, this time whole. */
function addRest(
  corrected: readonly TranscriptSegment[],
  heard: readonly TranscriptSegment[],
): TranscriptSegment[] {
  const endOf = ({ startMs, durationMs = 0n }: TranscriptSegment) => Number(startMs + durationMs);
  const middleOf = (segment: TranscriptSegment) => (Number(segment.startMs) + endOf(segment)) / 2;
  const heardIds = new Set(heard.map(({ segmentId }) => segmentId));
  const known = corrected.filter(
    ({ origin, segmentId }) => origin !== TranscriptSegmentOrigin.GENERATED || heardIds.has(segmentId),
  );
  const knownUntilMs = Math.max(-1, ...known.map(endOf));
  return [...known, ...heard.filter((segment) => middleOf(segment) > knownUntilMs)];
}

/** What the recorder writes in each of its languages: "Recording · 14:05". */
function isDefaultTitle(title: string): boolean {
  return !title.trim() || /^\p{L}+ · \d\d:\d\d$/u.test(title);
}
