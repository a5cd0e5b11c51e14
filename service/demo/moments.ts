// Stores moments as their runs would have left them: with their words, their minutes and what the memory made of them.
import { randomUUID } from 'node:crypto';
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import { MomentStatus, MomentType, SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { RunProgressDetail, RunStage, RunStatus } from '../../src/schema/gen/summary/v1/run_pb';
import type { MomentWords } from '../memory/memory';
import { minutesOfText, minutesOfTranscript, type AboutMaterial, type Minutes } from '../minutes/minutes';
import type { Asset } from '../moments/assets';
import type { Moment } from '../moments/moments';
import type { FilledService } from './demo';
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

/**
 * Without a recording the moment gets its words and minutes but no source.
 */
export interface RecordedTalk extends About {
  talk: Talk;
  recording?: Asset;
  /** Changes what the service has written by its rules. */
  rewrite?: (minutes: Minutes, about: AboutMaterial) => Minutes;
}

/**
 * Derived from the factory, so a method added to the returned object is part of the type at once.
 */
export type MomentWriter = ReturnType<typeof createMomentWriter>;

/**
 * talk and text create a moment and hand it to finish, which does in one go what a run would do
 * over time; bare skips that. Nothing is remembered between calls, so their order is free, except
 * that a recording must be stored before the talk that uses it.
 */
export function createMomentWriter({ database, objects, areas }: FilledService, userId: number) {
  const { moments, runs, memory } = areas;

  // Runs inside the transaction of talk or text, so a failure in minutesWith or in the memory also
  // takes back the moment and its run. It reads just id and occurredAt from the moment it is
  // given; changes made since its creation don't matter.
  function finish(
    moment: Moment,
    words: MomentWords['words'],
    minutesWith: (documentId: string) => Minutes,
  ): Moment {
    // The run's id names the document, which is why the minutes come from a callback: they can't
    // be built before the run has started.
    const summaryRunId = runs.start(moment.id);
    const { document, summary, suggestions } = minutesWith(summaryRunId);
    runs.keepMinutes(summaryRunId, document, '');
    // The run finishes at the present time, while the minutes carry the time of the moment.
    const finishedAt = timestampFromDate(new Date());
    // The progress is a plain object in the shape of a protobuf message, hence $typeName and
    // bigint literals for the 64-bit counters. It shows 100 percent although the counters stay at
    // 0, as nothing was really processed.
    runs.change(summaryRunId, {
      status: RunStatus.COMPLETED,
      finishedAt,
      documentRevision: document.revision,
      progress: {
        $typeName: 'summary.v1.RunProgress',
        stage: RunStage.COMPLETED,
        detail: RunProgressDetail.COMPLETED,
        percent: 100,
        completedUnits: 0,
        totalUnits: 0,
        processedDurationMs: 0n,
        totalDurationMs: 0n,
        processedBytes: 0n,
        totalBytes: 0n,
      },
    });
    const occurredAt = new Date(moment.occurredAt);
    // The memory gets the words themselves as well as the suggestions, and the kind of words tells
    // a transcript from a text.
    memory.proposeFrom({ id: moment.id, userId, occurredAt, words }, suggestions);
    return moments.change(moment.id, { summary, summaryRunId, status: MomentStatus.DONE });
  }

  // The start also serves as the time of generation, so the sample's minutes are dated like their
  // moment. talk adds the duration; a text has none.
  const aboutMinutes = (moment: Moment, documentId: string) => {
    const startedAt = new Date(moment.occurredAt);
    return { documentId, momentId: String(moment.id), startedAt, generatedAt: startedAt };
  };

  return {
    async store({ name, mimeType, type, content, durationSec = 0 }: File): Promise<Asset> {
      // The random part gives each call a key of its own, so storing the same file twice makes two
      // objects and two assets.
      const objectKey = `assets/${userId}-${randomUUID()}`;
      const { sizeBytes } = await objects.write(objectKey, mimeType, content);
      return moments.assets.add({
        userId,
        objectKey,
        filename: name,
        mimeType,
        sizeBytes,
        type,
        durationSec,
      });
    },

    talk: database.transaction(({ title, occurredAt, talk, recording, rewrite }: RecordedTalk): Moment => {
      const { segments, durationMs } = talk;
      const moment = moments.create({
        userId,
        title,
        type: MomentType.CONVERSATION,
        // With its words there, the sound that comes next starts no run.
        status: MomentStatus.DONE,
        occurredAt: occurredAt.getTime(),
        durationSec: Math.round(durationMs / 1000),
      });
      // The transcript is filed under the moment's id, so the moment has to be created first; its
      // revision is known only now and is added by a change below.
      const { revision } = runs.transcripts.keep(moment.id, segments);
      if (recording)
        moments.addSource(moment.id, { type: SourceType.AUDIO, text: '', uri: '', asset: recording });
      moments.change(moment.id, { transcriptRevision: Number(revision) });
      return finish(moment, { in: 'transcript', segments }, (documentId) => {
        // The rewrite gets the same facts that the rules used, including the document id, so what
        // it builds can refer to the same run.
        const about = { ...aboutMinutes(moment, documentId), durationMs };
        const minutes = minutesOfTranscript(segments, about);
        return rewrite ? rewrite(minutes, about) : minutes;
      });
    }),

    text: database.transaction(
      ({
        title,
        occurredAt,
        type,
        text,
        uri = '',
      }: About & { type: MomentType; text: string; uri?: string }) => {
        const moment = moments.create({ userId, title, type, occurredAt: occurredAt.getTime() });
        moments.addSource(moment.id, { type: uri ? SourceType.LINK : SourceType.TEXT, text, uri });
        // One kind for both uses below: the memory and the minutes must agree on whether this is a
        // document or a note.
        const kind = uri ? 'document' : 'note';
        return finish(moment, { in: 'text', text, kind }, (documentId) =>
          minutesOfText(text, kind, aboutMinutes(moment, documentId)),
        );
      },
    ),

    /** Without minutes, in whatever state it is. */
    bare: database.transaction(
      ({ title, occurredAt, type, status, asset, processingError }: BareMoment): Moment => {
        const moment = moments.create({ userId, title, type, status, occurredAt: occurredAt.getTime() });
        if (asset) moments.addSource(moment.id, { type: asset.type, text: '', uri: '', asset });
        // Returns the changed moment if there is an error to add, otherwise the one just created.
        return processingError ? moments.change(moment.id, { processingError }) : moment;
      },
    ),
  };
}

interface BareMoment extends About {
  type: MomentType;
  status: MomentStatus;
  asset?: Asset;
  processingError?: Moment['processingError'];
}
