// Moments: everything that a user recorded, wrote or uploaded, with its sources.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import fs from 'node:fs';
import {
  AssetParseStatus,
  MomentStatus,
  MomentType,
  SourceType,
  type MomentDetailSchema,
  type MomentSchema,
  type MomentSourceSchema,
} from '../../src/schema/gen/parlevo/v1/moment_pb';
import { ServiceError } from '../core/errors';
import type { Runs } from '../runs/runs';
import type { Service } from '../pieces';
import { createAssets, type Asset, type Assets } from './assets';
import { addMomentCalls } from './momentCalls';
import { createMomentTable, type MomentFilter } from './momentTable';
import { createMomentSearch } from './search';

export interface Moment {
  id: number;
  userId: number;
  title: string;
  type: MomentType;
  status: MomentStatus;
  /** 0 without sound. */
  durationSec: number;
  summary: string;
  /** Milliseconds since the epoch, like all times here. */
  occurredAt: number;
  createdAt: number;
  updatedAt: number;
  /** Empty without a run. */
  summaryRunId: string;
  processingError?: ProcessingError;
  transcriptRevision: number;
  transcriptUserEdited: boolean;
}

export interface ProcessingError {
  code: string;
  message: string;
  retryable: boolean;
  traceId?: string;
}

export interface Source {
  type: SourceType;
  /** What came with the source: the words beside a link, or what a desktop recording heard. */
  text: string;
  /** A link's address. */
  uri: string;
  /** The uploaded file behind it. */
  asset?: Asset;
  createdAt: number;
}

export type NewSource = Omit<Source, 'createdAt'>;

export interface NewMoment {
  userId: number;
  title: string;
  type: MomentType;
  status?: MomentStatus;
  durationSec?: number;
  /** Now when left out. */
  occurredAt?: number;
  summaryRunId?: string;
}

export type MomentChange = Partial<
  Pick<
    Moment,
    | 'title'
    | 'status'
    | 'durationSec'
    | 'summary'
    | 'summaryRunId'
    | 'processingError'
    | 'transcriptRevision'
    | 'transcriptUserEdited'
  >
>;

export interface MomentQuery extends MomentFilter {
  /** Empty for all. */
  query: string;
}

/** What other areas do with moments. Whatever writes belongs into the caller's transaction. */
export interface Moments {
  assets: Assets;
  find(momentId: number): Moment | undefined;
  /** Raises "notFound" for a moment that is somebody else's or nobody's. */
  require(momentId: number | bigint, userId: number): Moment;
  /** In the order in which they were added. */
  sourcesOf(momentId: number): Source[];
  /** The words that a source brings along: its text, or what stands in a text file. Empty for others. */
  wordsOf(source: Source): string;
  /** The sound to play and to transcribe. */
  recordingOf(momentId: number): Asset | undefined;
  create(moment: NewMoment): Moment;
  /** The same file twice is one source. New sound starts a run, unless the moment has its words already. */
  addSource(momentId: number, source: NewSource): Source;
  /**
   * Changes the fields given, and `updatedAt`; a `processingError` given as undefined is cleared. Store a new transcript
   * or new minutes first: whenever `title`, `summary` or `transcriptRevision` is given, the search reads all words again.
   */
  change(momentId: number, change: MomentChange): Moment;
  /** With all that hangs on it, its runs included. */
  remove(moment: Moment): void;
  /** Called before a moment goes, for what other areas keep of it. */
  onDeleted(forget: (moment: Moment) => void): void;
  count(query: MomentQuery, upTo: number): number;
  /** Newest first. */
  page(query: MomentQuery, limit: number, offset: number): Moment[];
  toMessage(moment: Moment): MessageInitShape<typeof MomentSchema>;
  toSourceMessage(source: Source): MessageInitShape<typeof MomentSourceSchema>;
  detailOf(moment: Moment): MessageInitShape<typeof MomentDetailSchema>;
}

/** Far more than anybody types, and little enough to read it at once. */
const mostTextBytes = 1024 * 1024;

export function addMoments(service: Service, runs: Runs): Moments {
  const { database, objects } = service;
  const assets = createAssets(service);
  const table = createMomentTable(database);
  const search = createMomentSearch(database);
  const forgetters: ((moment: Moment) => void)[] = [];

  function index(moment: Moment): void {
    const words = [
      moment.title,
      runs.documentOf(moment.id)?.document.title,
      moment.summary,
      ...moments.sourcesOf(moment.id).flatMap((source) => [source.uri, moments.wordsOf(source)]),
      runs.transcriptTextOf(moment.id),
    ];
    search.index(moment, words.filter(Boolean).join('\n'));
  }

  /** A moment that was followed live has its words before its sound arrives. */
  function startRunFor(moment: Moment): void {
    if (moment.type !== MomentType.CONVERSATION || runs.isGoing(moment.id)) return;
    if (moment.status === MomentStatus.DONE && runs.transcriptTextOf(moment.id)) return;
    const summaryRunId = runs.start(moment.id);
    moments.change(moment.id, { summaryRunId, status: MomentStatus.PENDING, processingError: undefined });
  }

  const moments: Moments = {
    assets,
    find: (momentId) => table.find(momentId),
    require(momentId, userId) {
      const moment = table.find(momentId);
      if (moment?.userId !== userId)
        throw new ServiceError('notFound', 'MOMENT_NOT_FOUND', 'This moment does not exist.');
      return moment;
    },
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
    addSource(momentId, { asset, ...given }) {
      const known = moments.sourcesOf(momentId).find((source) => asset && source.asset?.id === asset.id);
      if (known) return known;
      const source: Source = { ...given, asset, createdAt: Date.now() };
      table.insertSource(momentId, { ...given, assetId: asset?.id ?? null, createdAt: source.createdAt });
      const moment = moments.change(momentId, {});
      if (asset && source.type === SourceType.AUDIO)
        startRunFor(moments.change(momentId, { durationSec: moment.durationSec || asset.durationSec }));
      index(moment);
      return source;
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
    remove(moment) {
      for (const forget of forgetters) forget(moment);
      runs.forget(moment.id);
      search.remove(moment.id);
      const files = moments.sourcesOf(moment.id).flatMap(({ asset }) => asset ?? []);
      table.remove(moment.id);
      for (const asset of files) if (!table.isAssetInUse(asset.id)) assets.remove(asset);
    },
    onDeleted: (forget) => void forgetters.push(forget),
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
      processingError: moment.processingError,
      transcriptRevision: BigInt(moment.transcriptRevision),
      transcriptUserEdited: moment.transcriptUserEdited,
    }),
    toSourceMessage: ({ type, text, uri, asset, createdAt }) => ({
      type,
      text,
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

function readStart(file: string, mostBytes: number): string {
  // Without its file a moment can still be renamed, or deleted.
  if (!fs.existsSync(file)) return '';
  const handle = fs.openSync(file, 'r');
  try {
    const start = Buffer.alloc(mostBytes);
    return start.toString('utf8', 0, fs.readSync(handle, start));
  } finally {
    fs.closeSync(handle);
  }
}
