// What this page knows of the user's moments, and what can be done with them.
import type { StoreApi } from 'zustand';
import type { ListMomentsOptions, NewMoment, TranscriptEdit } from '../../api/moments';
import type { MomentDetailRecord, MomentPage, MomentRecord } from '../../api/records/moment';
import type { MomentProgressView } from '../../api/records/shared';
import type { TranscriptRecord } from '../../api/records/transcript';
import type { LiveSummaryState } from '../live/liveSummary';
import type { MomentNews } from './otherTabs';

interface MomentsData {
  /** In the service's order, newest first. */
  moments: MomentRecord[];
  /** Older ones can be read by `loadMoreMoments`. */
  hasMoreMoments: boolean;
  /** Why the list, or its next page, could not be read; for the user. */
  listError: string | null;
  /** What searches and the calendar brought up, by id: the list itself need not reach so far. */
  foundMoments: Record<number, MomentRecord>;
  /** What the minutes are called, by moment: lists show it in place of the moment's title. */
  timelineAiTitles: Record<number, string>;
  currentDetail: MomentDetailRecord | null;
  loading: boolean;
  detailLoading: boolean;
  /** The moment that could not be opened: it exists no more, or the service was away. */
  unopenedMoment: { id: number; isGone: boolean } | null;
  /** By moment, while somebody waits for its minutes; null until the first progress is known. */
  summaryJobs: Record<number, MomentProgressView | null>;
  /** The minutes as they grow, by moment. */
  progressiveSummaries: Record<number, LiveSummaryState>;
  /** For the user. */
  error: string | null;
}

interface MomentsActions {
  loadMoments(): Promise<void>;
  /** What is new, without a word when it can't be had. */
  refreshMoments(): Promise<void>;
  loadMoreMoments(): Promise<void>;
  /** A page of the moments asked for; from now on `foundMoments` has them as they are. */
  findMoments(wanted: ListMomentsOptions): Promise<MomentPage>;
  /** What the minutes of these moments are called. */
  loadTitles(moments: readonly MomentRecord[]): void;
  /** Opens a moment and follows its minutes to their end. */
  loadMoment(momentId: number): Promise<void>;
  /** What other tabs and devices have made of the open moment, without a word when it can't be had. */
  refreshMoment(momentId: number): Promise<void>;
  cancelMomentLoad(): void;
  /** Reads a moment again until what was just recorded is there. */
  watchRecordedMoment(momentId: number, transcriptPreview?: string): Promise<MomentDetailRecord | undefined>;
  createMoment(moment: NewMoment): Promise<MomentRecord>;
  updateMoment(momentId: number, changes: { title: string }): Promise<void>;
  deleteMoment(momentId: number): Promise<void>;
  /** What another tab or device has done. */
  takeNews(news: MomentNews): void;
  processMoment(momentId: number): Promise<void>;
  regenerateMomentSummary(momentId: number, expectedTranscriptRevision: number): Promise<void>;
  updateRunTranscript(
    runId: string,
    edits: readonly TranscriptEdit[],
    expectedRevision: number,
  ): Promise<TranscriptRecord>;
  /** All of it, as it stands now. */
  reloadRunTranscript(runId: string): Promise<TranscriptRecord>;
  reset(): void;
}

export type MomentsStore = MomentsData & MomentsActions;

/** Before anything was read. */
export const nothing: MomentsData = {
  moments: [],
  hasMoreMoments: false,
  listError: null,
  foundMoments: {},
  timelineAiTitles: {},
  currentDetail: null,
  loading: false,
  detailLoading: false,
  unopenedMoment: null,
  summaryJobs: {},
  progressiveSummaries: {},
  error: null,
};

export type SetMoments = StoreApi<MomentsStore>['setState'];
export type GetMoments = StoreApi<MomentsStore>['getState'];
