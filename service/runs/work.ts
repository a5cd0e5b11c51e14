// Carries runs out: hears or reads what a moment holds, has its minutes written, and tells everybody who waits for them.
import { timestampMs, timestampNow } from '@bufbuild/protobuf/wkt';
import { setImmediate as letOthersWork, setTimeout as wait } from 'node:timers/promises';
import { MomentStatus } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { RunStatus } from '../../src/schema/gen/summary/v1/run_pb';
import { Failure } from '../core/errors';
import { toFailure } from '../core/failures';
import { clientLanguage } from '../core/translations';
import { createTurns } from '../core/turns';
import type { Live } from '../live/live';
import type { Memory } from '../memory/memory';
import { startLiveSummary } from '../minutes/liveSummary';
import type { AboutMaterial } from '../minutes/minutes';
import type { MomentWords } from '../minutes/words';
import type { Moment, Moments } from '../moments/moment';
import type { Service } from '../pieces';
import type { Notes, Reading } from '../reading/read';
import type { Reader } from '../reading/reader';
import { write, type Written } from '../reading/write';
import type { Transcriber } from '../speech/transcriber';
import { hearMoment } from './hearing';
import { nothingToRead, writtenIn } from './material';
import { newNamesSince, withNames } from './naming';
import { createReporter } from './progress';
import { createResults } from './results';
import type { RunStore, StoredRun } from './runs';

export interface RunTools {
  runs: RunStore;
  moments: Moments;
  memory: Memory;
  transcriber: Transcriber;
  live: Live;
  reader: Reader;
}

interface Result extends Reading {
  /** Of the transcript that was read, if it was one. */
  transcriptRevision?: bigint;
  /** What a language model made of it. */
  written?: Written;
  /** Of the notes that followers saw last. */
  revision: bigint;
}

/** What ended the service so often would end it again. */
const mostTries = 3;

/** Each holds some minutes of decoded sound. Enough that a short memo doesn't wait behind a few long meetings. */
const recordingsAtOnce = 16;

/** Begins with what the last end of the service left unfinished. */
export function startWork(
  service: Service,
  { runs, moments, memory, transcriber, live: liveRecordings, reader }: RunTools,
): void {
  const { database, faults, mind, objects, routes, server, users } = service;
  const { publish, report } = createReporter(service, runs);
  const results = createResults(service, { runs, moments, memory, live: liveRecordings, publish });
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
      if (run.tries >= mostTries) throw new Error('The service has ended too often in the middle of it.');
      const moment = begin(run);
      if (faults.take('run-fails')) throw new Failure('internal', 'FAULT', 'This failure was ordered.');
      let result: Result | undefined;
      let sources: number;
      do {
        sources = moments.sourcesOf(moment.id).length;
        result = await readMoment(run, moment, signal, result);
        while (faults.take('run-waits')) await wait(1000, undefined, { signal });
        await letOthersWork(undefined, { signal });
      } while (isOutdated(moment.id, result, sources));
      results.finish(run, { ...result, ...result.written });
    } catch (error) {
      // Deleted; or the service ends, and takes the run up again when it is back.
      if (!signal.aborted) tryTo(() => results.fail(run, error));
    } finally {
      working.delete(run.id);
    }
  }

  /** Whether there is something new to read. */
  function isOutdated(momentId: number, { transcriptRevision }: Result, sources: number): boolean {
    // A speaker may have got a name meanwhile.
    if (transcriptRevision !== undefined && !liveRecordings.lacksWords(momentId))
      return runs.transcripts.revisionOf(momentId) !== transcriptRevision;
    // Whoever adds a text and asks for minutes is answered with this run; so is a recorder whose sound arrives late.
    return moments.sourcesOf(momentId).length !== sources;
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

  /** @param before what was read before something changed */
  async function readMoment(
    run: StoredRun,
    moment: Moment,
    signal: AbortSignal,
    before?: Result,
  ): Promise<Result> {
    const about: AboutMaterial = {
      documentId: run.id,
      momentId: String(moment.id),
      givenTitle: results.isChosenTitle(moment) ? moment.title.trim() : '',
      userName: users.get(moment.userId).username,
      startedAt: new Date(moment.occurredAt),
      durationMs: moment.durationSec * 1000 || undefined,
      generatedAt: new Date(),
    };
    // Higher than whatever was sent before the service was ended in the middle of the run.
    const { startedAt } = run.run;
    let revision = before?.revision ?? (startedAt ? BigInt(Date.now() - timestampMs(startedAt)) : 0n);
    const show = (notes: Notes | undefined) => {
      if (!notes) return;
      revision += 1n;
      const { blocks, final } = notes;
      const value = { revision, final, change: { case: 'blocks', value: blocks } } as const;
      publish(run.momentId, { case: 'progressiveSummary', value });
    };

    // Not earlier: whatever ends the service is no fault of those that wait for their turn.
    let isTried = false;
    const countTry = () => {
      if (!isTried) runs.countTry(run.id, 1);
      isTried = true;
    };

    let segments = liveRecordings.lacksWords(moment.id) ? undefined : results.knownWords(moment.id);
    if (!segments) {
      let soundMs = 0;
      const notes = startLiveSummary(about);
      const found = await hearMoment(moment, {
        transcriber,
        turns,
        moments,
        objects,
        live: liveRecordings,
        memory,
        language: clientLanguage(routes.languagesOf(moment.userId)),
        signal,
        heard(more) {
          // Those of a model would say something else.
          if (!mind) show(notes.hear(more));
        },
        progress(sound) {
          countTry();
          soundMs = sound.totalMs;
          report(run, 'transcribing', sound);
        },
      });
      segments = found && results.keepTranscript(run, found, soundMs);
    }
    const transcriptRevision = segments && runs.transcripts.revisionOf(moment.id);
    report(run, 'summarising');
    const words = segments
      ? ({ in: 'transcript', segments } as const)
      : writtenIn(moment, { moments, objects });
    const reading = await reader.read({ words, about }, signal, countTry);
    if (!reading) throw nothingToRead(moment, moments.sourcesOf(moment.id));
    const noted = (share: number, notes: Notes | undefined) => {
      report(run, 'summarising', { share });
      show(notes);
    };
    const written =
      renamedSince(before, reading.words) ?? (mind && (await write(mind, reading, about, signal, noted)));
    show((written ?? reading).notes);
    return { ...reading, written, transcriptRevision, revision };
  }

  /** A speaker who got a name meanwhile costs no second request to the model. */
  function renamedSince(before: Result | undefined, words: MomentWords): Written | undefined {
    if (!before?.written || before.words.in === 'text' || words.in === 'text') return undefined;
    const newNames = newNamesSince(before.words.segments, words.segments);
    return newNames && withNames(before.written, newNames);
  }

  server.addHook('preClose', async () => {
    isClosing = true;
    for (const [id, controller] of working) {
      controller.abort(new Error('The service ends.'));
      tryTo(() => runs.countTry(id, -1));
    }
  });
  runs.onChange(look);
  look();
}

/** What can't be stored, on a full disk, is done again with the next run or at the next start. */
function tryTo(store: () => void): void {
  try {
    store();
  } catch (error) {
    toFailure(error, 'The state of a run was not stored');
  }
}
