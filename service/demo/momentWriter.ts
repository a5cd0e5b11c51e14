// Puts moments into the service as clients do, and lets it write their minutes.
import { setTimeout as wait } from 'node:timers/promises';
import { MomentStatus, MomentType, SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import type { SummarizeDocument } from '../../src/schema/gen/summary/v1/document_pb';
import { RunStatus } from '../../src/schema/gen/summary/v1/run_pb';
import type { AboutMaterial, Minutes } from '../minutes/minutes';
import type { Asset } from '../moments/assets';
import type { Moment } from '../moments/moment';
import { read } from '../reading/read';
import type { PreparedService } from '../service';
import type { Talk } from './content/script';

interface About {
  title: string;
  occurredAt: Date;
}

export interface File {
  name: string;
  mimeType: string;
  type: SourceType;
  content: Uint8Array;
  durationSec?: number;
}

export interface RecordedTalk extends About {
  talk: Talk;
  /** Changes what the service suggests for the memory. */
  rewrite?: (minutes: Minutes, about: AboutMaterial) => Minutes;
}

export interface WrittenText extends About {
  type: MomentType;
  text: string;
  uri?: string;
}

/** A moment without minutes. */
export interface BareMoment extends About {
  type: MomentType;
  status: MomentStatus;
  asset?: Asset;
  processingError?: Moment['processingError'];
}

export function soundFile(title: string, { durationMs }: Talk, content: Uint8Array): File {
  const durationSec = Math.round(durationMs / 1000);
  return { name: `${title}.wav`, mimeType: 'audio/wav', type: SourceType.AUDIO, content, durationSec };
}

/**
 * All methods act for the one user and share started and files. The usual order is store for the
 * sound, talk or text, finish, and then rewrite, which needs the run that finish has waited for.
 * Each method wrapped in database.transaction is synchronous and takes effect as a whole or not at
 * all; store and finish have to await, so they stay outside.
 */
export function createMomentWriter({ database, objects, areas }: PreparedService, userId: number) {
  const { moments, runs, memory } = areas;
  // The moments whose minutes finish waits for. Those from byHand and bare are never added, nor is
  // one that a caller passes straight to hear.
  const started: number[] = [];
  // Numbers only the files stored without a key of their own: the default is evaluated when
  // objectKey is left out, so storing under 'sample/live' leaves no gap between sample/1 and
  // sample/2.
  let files = 0;

  function startRun(momentId: number): void {
    // The argument is evaluated first, so the run exists before the moment refers to it.
    moments.change(momentId, { summaryRunId: runs.start(momentId), status: MomentStatus.PENDING });
    started.push(momentId);
  }

  /** The words are there already: nobody has to wait until the service has heard an hour of sound. */
  function keepWords(momentId: number, { segments, durationMs }: Talk): void {
    const { revision } = runs.transcripts.keep(momentId, segments);
    const durationSec = Math.round(durationMs / 1000);
    moments.change(momentId, { transcriptRevision: Number(revision), durationSec });
  }

  // The words are kept before the sound is added, so whatever reacts to the new source finds a
  // transcript in place.
  function hear(momentId: number, talk: Talk, recording: Asset): void {
    keepWords(momentId, talk);
    moments.addSources(momentId, [{ type: SourceType.AUDIO, text: '', uri: '', asset: recording }]);
  }

  /** The same keys each time: what a broken-off start has left is written over by the next. */
  async function store(
    { name, mimeType, type, content, durationSec = 0 }: File,
    objectKey = `sample/${(files += 1)}`,
  ): Promise<Asset> {
    // The content is written before the asset is recorded. If writing fails, no asset points to a
    // missing object, and the recorded size is the one the write reported.
    const { sizeBytes } = await objects.write(objectKey, mimeType, content);
    return moments.assets.add({ userId, objectKey, filename: name, mimeType, sizeBytes, type, durationSec });
  }

  return {
    store,
    hear: database.transaction(hear),

    talk: database.transaction(({ title, occurredAt, talk }: RecordedTalk, recording: Asset): number => {
      const type = MomentType.CONVERSATION;
      const { id } = moments.create({ userId, title, type, occurredAt: occurredAt.getTime() });
      hear(id, talk, recording);
      // Unlike text, this method calls no startRun, yet finish expects the moment to become DONE.
      // The run therefore depends on what adding the sound in hear sets off.
      started.push(id);
      return id;
    }),

    /** With minutes that the service hasn't written and the memory doesn't read. */
    byHand: database.transaction(
      (
        { title, occurredAt, talk }: RecordedTalk,
        summary: string,
        minutes: (documentId: string) => SummarizeDocument,
      ): number => {
        const type = MomentType.CONVERSATION;
        const { id } = moments.create({ userId, title, type, occurredAt: occurredAt.getTime() });
        keepWords(id, talk);
        // The run comes first because its id is also the id of the document that the minutes
        // callback builds.
        const runId = runs.start(id);
        runs.keepMinutes(runId, minutes(runId), '');
        runs.change(runId, { status: RunStatus.COMPLETED });
        moments.change(id, { summaryRunId: runId, status: MomentStatus.DONE, summary });
        return id;
      },
    ),

    text: database.transaction(({ title, occurredAt, type, text, uri = '' }: WrittenText): void => {
      const { id } = moments.create({ userId, title, type, occurredAt: occurredAt.getTime() });
      // A filled uri makes the source a link, otherwise it is text; the text itself is passed on
      // in both cases.
      moments.addSources(id, [{ type: uri ? SourceType.LINK : SourceType.TEXT, text, uri }]);
      startRun(id);
    }),

    bare: database.transaction(
      ({ title, occurredAt, type, status, asset, processingError }: BareMoment): number => {
        const { id } = moments.create({ userId, title, type, status, occurredAt: occurredAt.getTime() });
        if (asset) moments.addSources(id, [{ type: asset.type, text: '', uri: '', asset }]);
        if (processingError) moments.change(id, { processingError });
        return id;
      },
    ),

    /** Resolves when the minutes of all moments are written. */
    async finish(): Promise<void> {
      // Checks again every 10 ms and ends at once if nothing was started. isGoing is handed over
      // as a bare function, so it is called without runs as its this.
      while (started.some(runs.isGoing)) await wait(10);
      const failed = started
        .map((id) => moments.find(id))
        .find((moment) => moment?.status !== MomentStatus.DONE);
      if (failed) throw new Error(`"${failed.title}" got no minutes: ${failed.processingError?.message}`);
    },

    /** After the service has written them. */
    rewrite: database.transaction((momentId: number, { talk, occurredAt, rewrite }: RecordedTalk): void => {
      const documentId = moments.find(momentId)?.summaryRunId ?? '';
      const { segments, durationMs } = talk;
      // Both times are the talk's own, not the present, so the minutes read the same whenever the
      // sample is made.
      const about: AboutMaterial = {
        documentId,
        momentId: String(momentId),
        startedAt: occurredAt,
        durationMs,
        generatedAt: occurredAt,
      };
      // Reads the talk's segments again to get minutes that can be changed. What was learnt comes
      // from this reading alone: a rewrite can alter document, summary and suggestions, but not
      // learnt.
      const { minutes, learnt } = read({ in: 'transcript', segments }, about);
      const { document, summary, suggestions } = rewrite?.(minutes, about) ?? minutes;
      // The document goes under the run the moment already has, and the live summary is passed
      // along with it, where byHand has none to give.
      runs.keepMinutes(documentId, document, runs.liveSummaryOf(momentId));
      moments.change(momentId, { summary });
      memory.proposeFrom({ id: momentId, userId, occurredAt }, learnt, suggestions);
    }),
  };
}
