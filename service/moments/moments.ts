// Moments: everything that a user recorded, wrote or uploaded, with its sources.
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import fs from 'node:fs';
import {
  AssetParseStatus,
  MomentStatus,
  MomentType,
  SourceType,
} from '../../src/schema/gen/parlevo/v1/moment_pb';
import { Failure } from '../core/errors';
import { translated } from '../core/translations';
import type { Runs } from '../runs/runs';
import type { Service } from '../pieces';
import { createAssets } from './assets';
import { createDeletedMoments } from './deletedMoments';
import type { Moment, Moments, ProcessingError, Source } from './moment';
import { addMomentCalls } from './momentCalls';
import { createMomentTable } from './momentTable';
import { createMomentSearch, passageIn, wordsFound, wordsOfQuery } from './search';

/** Far more than anybody types, and little enough to read it at once. */
const mostTextBytes = 300_000;

export function addMoments(service: Service, runs: Runs): Moments {
  const { database, objects, routes } = service;
  const assets = createAssets(service);
  const table = createMomentTable(database);
  const search = createMomentSearch(database);
  const deleted = createDeletedMoments(service);
  const forgetters: ((moment: Moment) => void)[] = [];
  const hearers: ((moment: Moment) => void)[] = [];
  let sessionTitleOf: (momentId: number) => string | undefined = () => undefined;

  /** Whoever has changed the language since reads it in the new one. */
  function readable({ code, message, metadata = {} }: ProcessingError, userId: number): string {
    return translated({ code, kind: 'internal', metadata }, routes.languagesOf(userId)) ?? message;
  }

  const titlesOf = ({ id, title }: Moment) => `${title}\n${runs.documentOf(id)?.document.title ?? ''}`;

  function linesOf({ id, summary }: Moment, word?: string): string[] {
    const sources = moments.sourcesOf(id).flatMap((source) => [source.uri, moments.wordsOf(source)]);
    return [summary, ...sources].flatMap((text) => text.split('\n')).concat(runs.scriptOf(id, word));
  }

  function index(moment: Moment): void {
    search.index(moment, [titlesOf(moment), ...linesOf(moment)].join('\n'));
  }

  /** A moment that was followed live has its words before its sound arrives. */
  function startRunFor(moment: Moment): void {
    if (moment.type !== MomentType.CONVERSATION || runs.isGoing(moment.id)) return;
    if (moment.status === MomentStatus.DONE && runs.transcriptTextOf(moment.id)) return;
    moments.startRun(moment);
  }

  const moments: Moments = {
    assets,
    find: (momentId) => table.find(momentId),
    require(momentId, userId) {
      const moment = table.find(momentId);
      if (moment?.userId !== userId)
        throw new Failure('notFound', 'MOMENT_NOT_FOUND', 'This moment does not exist.');
      return moment;
    },
    withKey: (userId, key) => (key ? table.withKey(userId, key) : undefined),
    sourcesOf: (momentId) =>
      table.sources(momentId).map(({ assetId, ...source }) => ({
        ...source,
        asset: assetId === null ? undefined : assets.find(assetId),
      })),
    wordsOf({ text, asset }) {
      if (text || !asset || !/^(text\/|application\/markdown)/i.test(asset.mimeType)) return text;
      return readStart(objects.fileOf(asset.objectKey), mostTextBytes);
    },
    recordingOf: (momentId) =>
      moments.sourcesOf(momentId).find(({ type, asset }) => asset && type === SourceType.AUDIO)?.asset,
    create(given) {
      const now = Date.now();
      const moment = table.insert({
        userId: given.userId,
        key: given.key,
        title: given.title,
        type: given.type,
        status: given.status ?? MomentStatus.UPLOADED,
        durationSec: given.durationSec ?? 0,
        summary: '',
        summaryRunId: given.summaryRunId ?? '',
        occurredAt: given.occurredAt ?? now,
        createdAt: now,
        updatedAt: now,
        transcriptRevision: 0,
        transcriptUserEdited: false,
      });
      index(moment);
      return moment;
    },
    addSources(momentId, given) {
      const sources = moments.sourcesOf(momentId);
      const added: Source[] = [];
      const answer = given.map((one) => {
        const known = sources.find(({ asset }) => asset && asset.id === one.asset?.id);
        if (known) return known;
        const source = { ...one, createdAt: Date.now() };
        const { asset, ...row } = source;
        table.insertSource(momentId, { ...row, assetId: asset?.id ?? null });
        sources.push(source);
        added.push(source);
        return source;
      });
      if (added.length === 0) return answer;
      const sound = added.find(({ asset, type }) => asset && type === SourceType.AUDIO)?.asset;
      // What was heard live may have been only the beginning of the recording.
      const recording = moments.recordingOf(momentId);
      const arrivedSec = sound && sound.id === recording?.id ? sound.durationSec : 0;
      const durationSec = arrivedSec || moments.find(momentId)?.durationSec;
      const moment = moments.change(momentId, { ...(durationSec && { durationSec }) });
      if (sound) {
        startRunFor(moment);
        for (const hear of hearers) hear(moment);
      }
      index(moment);
      return answer;
    },
    change(momentId, change) {
      const current = table.find(momentId);
      if (!current) throw new Error(`There is no moment ${momentId} to change`);
      // Its time of change tells the client that there is something new, so it must never stand still.
      const moment = { ...current, ...change, updatedAt: Math.max(Date.now(), current.updatedAt + 1) };
      table.update(moment);
      if ('title' in change || 'summary' in change || 'transcriptRevision' in change) index(moment);
      return moment;
    },
    startRun({ id }) {
      const summaryRunId = runs.start(id);
      return moments.change(id, { summaryRunId, status: MomentStatus.PENDING, processingError: undefined });
    },
    remove(moment) {
      const files = moments
        .sourcesOf(moment.id)
        .flatMap(({ asset }) => (asset && !table.isAssetShared(asset.id) ? asset : []));
      deleted.keep(moment, files);
      for (const forget of forgetters) forget(moment);
      runs.forget(moment.id);
      search.remove(moment.id);
      table.remove(moment.id);
      for (const asset of files) assets.remove(asset);
    },
    deleted: deleted.list,
    bringBack: database.transaction((momentId: number) => {
      if (!deleted.bringBack(momentId)) return undefined;
      const moment = moments.find(momentId)!;
      index(moment);
      // The memory takes in again what it had forgotten.
      return moment.summaryRunId ? moments.startRun(moment) : moment;
    }),
    onDeleted: (forget) => void forgetters.push(forget),
    onSessionAsked: (titleOf) => void (sessionTitleOf = titleOf),
    onSound: (hear) => void hearers.push(hear),
    count(query, upTo) {
      if (!query.query.trim()) return table.count(query);
      const match = search.matchOf(query);
      return match ? table.countMatching(query, match, upTo) : 0;
    },
    page(query, limit, offset) {
      if (!query.query.trim()) return table.page(query, limit, offset);
      const match = search.matchOf(query);
      return match ? table.pageMatching(query, match, limit, offset) : [];
    },
    passageOf(moment, query) {
      const words = wordsOfQuery(query);
      const [longest] = words.toSorted((one, other) => other.length - one.length);
      const isInTitle = wordsFound(titlesOf(moment), words).length === words.length;
      return isInTitle ? '' : passageIn(linesOf(moment, longest), words);
    },
    toMessage: (moment) => ({
      id: BigInt(moment.id),
      title: moment.title,
      type: moment.type,
      status: moment.status,
      durationSec: moment.durationSec,
      summary: moment.summary,
      occurredAt: timestampFromMs(moment.occurredAt),
      createdAt: timestampFromMs(moment.createdAt),
      updatedAt: timestampFromMs(moment.updatedAt),
      summaryRunId: moment.summaryRunId,
      processingError: moment.processingError && {
        ...moment.processingError,
        message: readable(moment.processingError, moment.userId),
      },
      transcriptRevision: BigInt(moment.transcriptRevision),
      transcriptUserEdited: moment.transcriptUserEdited,
      conferenceSession: sessionTitleOf(moment.id),
    }),
    toSourceMessage: ({ type, text, uri, asset, createdAt }) => ({
      type,
      // A note is a file: whoever wrote it wants to read it, not to download it.
      text: moments.wordsOf({ text, asset }),
      uri: asset ? assets.uriOf(asset) : uri,
      createdAt: timestampFromMs(createdAt),
      ...(asset && {
        mimeType: asset.mimeType,
        sizeBytes: BigInt(asset.sizeBytes),
        assetId: BigInt(asset.id),
        parseStatus: AssetParseStatus.COMPLETED,
      }),
    }),
    detailOf: (moment) => ({
      moment: moments.toMessage(moment),
      sources: moments.sourcesOf(moment.id).map(moments.toSourceMessage),
    }),
  };
  addMomentCalls(service, moments, runs);
  return moments;
}

/** Ends with "…" where the file goes on. */
function readStart(file: string, mostBytes: number): string {
  // Without its file a moment can still be renamed, or deleted.
  if (!fs.existsSync(file)) return '';
  const handle = fs.openSync(file, 'r');
  try {
    const start = Buffer.alloc(mostBytes);
    const read = fs.readSync(handle, start);
    const text = start.toString('utf8', 0, read);
    return read < mostBytes ? text : `${text.replace(/\uFFFD$/, '')}…`;
  } finally {
    fs.closeSync(handle);
  }
}
