// What a moment is, and what other areas do with moments.
import type { MessageInitShape } from '@bufbuild/protobuf';
import type {
  MomentDetailSchema,
  MomentSchema,
  MomentSourceSchema,
  MomentStatus,
  MomentType,
  SourceType,
} from '../../src/schema/gen/parlevo/v1/moment_pb';
import type { Asset, Assets } from './assets';
import type { DeletedMoment } from './deletedMoments';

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
  /** What its text names, for other languages. */
  metadata?: Record<string, string>;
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
  /** Whoever comes with the same key means this moment. */
  key?: string;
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

/** 0, the unspecified value, stands for all. */
export interface MomentFilter {
  userId: number;
  type: MomentType;
  status: MomentStatus;
}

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
  /** The one that was created under this key. */
  withKey(userId: number, key: string): Moment | undefined;
  /** In the order in which they were added. */
  sourcesOf(momentId: number): Source[];
  /** The words that a source brings along: its text, or what stands in a text file. Empty for others. */
  wordsOf(source: Pick<Source, 'text' | 'asset'>): string;
  /** The sound to play and to transcribe. */
  recordingOf(momentId: number): Asset | undefined;
  create(moment: NewMoment): Moment;
  /** The same file twice is one source. New sound starts a run, unless the moment has its words already. */
  addSources(momentId: number, sources: readonly NewSource[]): Source[];
  /**
   * Changes the fields given, and `updatedAt`; a `processingError` given as undefined is cleared. Store a new transcript
   * or new minutes first: whenever `title`, `summary` or `transcriptRevision` is given, the search reads all words again.
   */
  change(momentId: number, change: MomentChange): Moment;
  /** Has its minutes made, anew if there are some. Answers the moment that waits for them. */
  startRun(moment: Moment): Moment;
  /** With all that hangs on it, its runs included. For 30 days it can be brought back. */
  remove(moment: Moment): void;
  /** The latest first. */
  deleted(): DeletedMoment[];
  /** With the rest of what it was, but for shares and what other areas had forgotten. Undefined when it is gone for good. */
  bringBack(momentId: number): Moment | undefined;
  /** Called before a moment goes, for what other areas keep of it. */
  onDeleted(forget: (moment: Moment) => void): void;
  /** Asked for the title of the conference session that shows a moment's minutes, if there is one. */
  onSessionAsked(titleOf: (momentId: number) => string | undefined): void;
  /** Called when a moment has got sound, in the transaction that stores it. */
  onSound(hear: (moment: Moment) => void): void;
  count(query: MomentQuery, upTo: number): number;
  /** Newest first. */
  page(query: MomentQuery, limit: number, offset: number): Moment[];
  /** Where the words that were looked for stand in a moment; empty when its title tells. */
  passageOf(moment: Moment, query: string): string;
  toMessage(moment: Moment): MessageInitShape<typeof MomentSchema>;
  toSourceMessage(source: Source): MessageInitShape<typeof MomentSourceSchema>;
  detailOf(moment: Moment): MessageInitShape<typeof MomentDetailSchema>;
}
