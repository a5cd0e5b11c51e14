// What the administration console shows, beside conferences and skins: users, invite codes, and what users report.
import type { UserRecord } from './account';

export interface AdminUserRecord {
  id: number;
  username: string;
  phone?: string;
  email?: string;
  avatar_url?: string;
  created_at: string;
  moment_count: number;
  last_active_at?: string;
}

export interface AdminUserPage {
  users: AdminUserRecord[];
  total: number;
}

/** With this, an administrator acts as the user for a short while. */
export interface ImpersonationRecord {
  access_token: string;
  /** Seconds. */
  expires_in: number;
  user: UserRecord;
}

export interface InviteCodeRecord {
  code: string;
  note: string;
  /** Ids of users. */
  created_by?: number;
  created_at: string;
  expires_at?: string;
  used_by?: number;
  used_at?: string;
  revoked_at?: string;
}

export interface InviteCodePage {
  codes: InviteCodeRecord[];
  total: number;
}

export type FeedbackCategory = 'BUG' | 'EXPERIENCE' | 'FEATURE' | 'OTHER';
export type FeedbackStatus = 'NEW' | 'HANDLING' | 'DONE' | 'WONTFIX';

export interface FeedbackRecord {
  id: number;
  user_id?: number;
  username: string;
  phone?: string;
  category: FeedbackCategory;
  content: string;
  contact?: string;
  diagnostic_trace_id?: string;
  /** Path of the page on which it was written. */
  page?: string;
  app_version?: string;
  client_info?: string;
  status: FeedbackStatus;
  created_at: string;
  /** Id of the administrator. */
  handled_by?: number;
  handled_at?: string;
  handle_note?: string;
}

export interface FeedbackPage {
  items: FeedbackRecord[];
  total: number;
}
