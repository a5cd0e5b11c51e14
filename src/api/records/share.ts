// A moment that its owner shows to others by a link.
import type { MomentType, SourceType } from './moment';
import type { SummaryDocumentRecord } from './summaryDocument';

export interface ShareLinkRecord {
  token: string;
  url: string;
  expires_at?: string;
}

/** No more than strangers may see: no addresses, no ids of assets. */
export interface SharedMomentRecord {
  id: number;
  title: string;
  type: MomentType;
  duration_sec?: number;
  summary?: string;
  occurred_at?: string;
  sources: SharedMomentSourceRecord[];
}

export interface SharedMomentSourceRecord {
  type: SourceType;
  text?: string;
  mime_type?: string;
  size_bytes?: number;
}

export interface ShareViewRecord {
  /** Over which way it was shared: "link", "wechat" and others. */
  channel: string;
  moment: SharedMomentRecord;
  summary_document: SummaryDocumentRecord | null;
  expires_at?: string;
  created_at?: string;
}
