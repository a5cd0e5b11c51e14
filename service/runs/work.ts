// Carries runs out: hears or reads what a moment holds, writes its minutes, and tells everybody who waits for them.
import { create } from '@bufbuild/protobuf';
import { timestampMs, timestampNow } from '@bufbuild/protobuf/wkt';
import { setImmediate as letOthersWork, setTimeout as wait } from 'node:timers/promises';
import { MomentStatus } from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  RunProgressDetail,
  RunProgressSchema,
  RunStage,
  RunStatus,
} from '../../src/schema/gen/summary/v1/run_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';
import { ServiceError } from '../core/errors';
import { translated } from '../core/translations';
import type { Memory, MomentWords } from '../memory/memory';
import { startLiveSummary, type LiveSummaryUpdate } from '../minutes/liveSummary';
import { minutesOfText, minutesOfTranscript, type AboutMaterial, type Minutes } from '../minutes/minutes';
import type { Moment, Moments } from '../moments/moments';
import type { Service } from '../pieces';
import type { Recogniser } from '../speech/recogniser';
import { createTurns } from '../speech/turns';
import { hearMoment } from './hearing';
import { wordsOfMoment } from './material';
import { createReporter } from './progress';
import type { RunStore, StoredRun } from './runs';

export interface RunTools {
  runs: RunStore;
  moments: Moments;
  memory: Memory;
  recogniser: Recogniser;
}

interface Result {
  minutes: Minutes;
  words: MomentWords['words'];
  liveSummary: string;
}

/** Hours of talk take a while to read; in steps of some milliseconds, nobody's live recording stands still meanwhile. */
const segmentsAtOnce = 50;

/** Each holds some minutes of decoded sound. Enough that a short memo doesn't wait behind a few long meetings. */
const recordingsAtOnce = 16;

/** Begins with what the last end of the service left unfinished. */
export function startWork(service: Service, { runs, moments, memory, recogniser }: RunTools): void {
  const { database, faults, objects, routes, server } = service;
  const { publish, report } = createReporter(service, runs);
  const working = new Map<string, AbortController>();
  const turns = createTurns(recordingsAtOnce);
  let isClosing = false;

  function look(): void {
    if (isClosing) return;
    const unfinished = runs.unfinished();
    for (const [id, controller] of working)
      if (!unfinished.some((run) => run.id === id)) controller.abort(new Error('The moment was deleted.'));
    for (const run of unfinished) if (!working.has(run.id)) void carryOut(run);
  }

  async function carryOut(run: StoredRun): Promise<void> {
    const controller = new AbortController();
    const { signal } = controller;
    working.set(run.id, controller);
    try {
      // The call that started it is answered first.
      await letOthersWork(undefined, { signal });
      const moment = begin(run);
      if (faults.take('run-fails')) throw new ServiceError('internal', 'FAULT', 'This failure was ordered.');
      let result: Result;
      let sources: number;
      do {
        sources = moments.sourcesOf(moment.id).length;
        result = await read(run, moment, signal);
        while (faults.take('run-waits')) await wait(1000, undefined, { signal });
        await letOthersWork(undefined, { signal });
        // Whoever adds a text meanwhile and asks for minutes is answered with this run.
      } while (result.words.in === 'text' && moments.sourcesOf(moment.id).length !== sources);
      finish(run, result);
    } catch (error) {
      // Deleted; or the service ends, and takes the run up again when it is back.
      if (!signal.aborted) fail(run, error);
    } finally {
      working.delete(run.id);
    }
  }

  const begin = database.transaction((run: StoredRun): Moment => {
    runs.change(run.id, { status: RunStatus.RUNNING, startedAt: run.run.startedAt ?? timestampNow() });
    report(run, 'reading');
    return moments.change(run.momentId, {
      status: MomentStatus.PROCESSING,
      summaryRunId: run.id,
      processingError: undefined,
    });
  });

  async function read(run: StoredRun, moment: Moment, signal: AbortSignal): Promise<Result> {
    const about: AboutMaterial = {
      documentId: run.id,
      momentId: String(moment.id),
      startedAt: new Date(moment.occurredAt),
      durationMs: moment.durationSec * 1000 || undefined,
      generatedAt: new Date(),
    };
    const live = startLiveSummary({
      startedAt: about.startedAt,
      // Higher than whatever was sent before the service was ended in the middle of the run.
      afterRevision: run.run.startedAt && BigInt(Date.now() - timestampMs(run.run.startedAt)),
    });
    const show = (update: LiveSummaryUpdate | undefined) => {
      if (!update) return;
      const { revision, blocks, final } = update;
      const value = { revision, final, change: { case: 'blocks', value: blocks } } as const;
      publish(run.momentId, { case: 'progressiveSummary', value });
    };

    let soundMs = 0;
    let segments = runs.transcripts.whole(moment.id)?.segments;
    if (segments) {
      for (let heard = 0; heard < segments.length; heard += segmentsAtOnce) {
        live.hear(segments.slice(heard, heard + segmentsAtOnce));
        // oxlint-disable-next-line no-await-in-loop
        await letOthersWork(undefined, { signal });
      }
    } else {
      segments = await hearMoment(moment, {
        recogniser,
        turns,
        moments,
        objects,
        signal,
        heard: (heard) => show(live.hear(heard)),
        progress(sound) {
          soundMs = sound.totalMs;
          report(run, 'transcribing', sound);
        },
      });
      if (segments) keepTranscript(run, segments, soundMs);
    }
    report(run, 'summarising');
    if (segments) {
      const whole = live.finish();
      show(whole);
      await letOthersWork(undefined, { signal });
      return {
        minutes: minutesOfTranscript(segments, about),
        words: { in: 'transcript', segments },
        liveSummary: (whole?.blocks.upserts ?? []).map(({ markdown }) => markdown).join('\n\n'),
      };
    }
    const { text, kind } = await wordsOfMoment(moment, { moments, objects });
    return { minutes: minutesOfText(text, kind, about), words: { in: 'text', text, kind }, liveSummary: '' };
  }

  /** Right away: people read the transcript while the minutes are being written. */
  const keepTranscript = database.transaction(
    ({ momentId }: StoredRun, segments: TranscriptSegment[], soundMs: number) => {
      const { revision } = runs.transcripts.keep(momentId, segments);
      moments.change(momentId, {
        transcriptRevision: Number(revision),
        transcriptUserEdited: false,
        durationSec: moments.find(momentId)?.durationSec || Math.round(soundMs / 1000),
      });
    },
  );

  const finish = database.transaction((run: StoredRun, { minutes, words, liveSummary }: Result): void => {
    const { document, summary, title, suggestions } = minutes;
    const before = moments.find(run.momentId);
    if (!before) return;
    runs.keepMinutes(run.id, document, liveSummary);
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
      title: isDefaultTitle(before.title) ? title || before.title : before.title,
    });
    const { id, userId, occurredAt } = moment;
    memory.proposeFrom({ id, userId, occurredAt: new Date(occurredAt), words }, suggestions);
    // Last: whoever hears of it finds everything in its place.
    publish(moment.id, { case: 'completed', value: { detail: moments.detailOf(moment) } });
  });

  const fail = database.transaction((run: StoredRun, cause: unknown): void => {
    // The id of the run leads from what the user sees to what was printed.
    const traceId = run.id.replaceAll('-', '');
    const failure = cause instanceof ServiceError ? cause : unexpected(cause, traceId);
    const error = failure.toMessage(traceId);
    const { code, retryable } = error;
    const userId = moments.find(run.momentId)?.userId ?? 0;
    error.message = translated(failure, routes.languagesOf(userId)) ?? error.message;
    runs.change(run.id, { status: RunStatus.FAILED, finishedAt: timestampNow(), error });
    // A new try that fails takes nothing away from what an earlier one made.
    const earlier = runs.documentOf(run.momentId)?.document;
    moments.change(
      run.momentId,
      earlier
        ? { status: MomentStatus.DONE, summaryRunId: earlier.documentId }
        : {
            status: MomentStatus.FAILED,
            processingError: { code, message: error.message, retryable, traceId },
          },
    );
    publish(run.momentId, { case: 'failed', value: { error } });
  });

  server.addHook('preClose', async () => {
    isClosing = true;
    for (const controller of working.values()) controller.abort(new Error('The service ends.'));
  });
  runs.onChange(look);
  look();
}

function unexpected(cause: unknown, traceId: string): ServiceError {
  console.error(`A run failed, trace ${traceId}:`, cause);
  return new ServiceError(
    'internal',
    'RUN_FAILED',
    'Something went wrong while this was processed. Please try again.',
  );
}

/** What the recorder writes in each of its languages: "Recording · 14:05". */
function isDefaultTitle(title: string): boolean {
  return !title.trim() || /^\p{L}+ · \d\d:\d\d$/u.test(title);
}
