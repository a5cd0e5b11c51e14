// What several kinds of record have in common: failures, warnings, speakers, and the forms of a page of a list.

/** A failure on the service's side, attached to a moment, a run or an event. */
export interface ProcessingErrorRecord {
  code?: string;
  message: string;
  retryable: boolean;
  trace_id?: string;
}

export interface WarningRecord {
  code: string;
  message: string;
}

/** Whether the words are the signed-in user's own. */
export type SpeakerSubjectName = 'self' | 'other' | 'unspecified';

/** What is shown while a moment is processed. */
export interface MomentProgressView {
  /** Already translated. */
  stage: string;
  /** 0 to 100. */
  percent: number;
  /** The percentage means something. */
  determinate: boolean;
  message?: string;
  regenerating?: boolean;
}

/** An empty token: there is no further page. */
export interface CursorPage<Item> {
  items: Item[];
  nextPageToken: string;
}

export interface CursorPageWithMore<Item> extends CursorPage<Item> {
  hasMore: boolean;
}
