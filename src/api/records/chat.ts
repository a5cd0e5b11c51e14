// The chat over the user's memory.

/** What the memory chat answered, and the moments and notes that it drew on. */
export interface ChatAnswerRecord {
  session_id: string;
  answer: string;
  references: ChatAnswerReference[];
  /** The connection broke, and could not be made again: the rest is missing. */
  is_cut_off?: true;
}

export interface ChatAnswerReference {
  external_id: string;
  content: string;
  /** Of one that can be opened: others come from chats, goals or what the user wrote about people. */
  moment_id?: number;
}

export interface ChatSessionRecord {
  session_id: string;
  title: string;
  message_count: number;
  created_at?: string;
  updated_at?: string;
}

export interface ChatMessageRecord {
  message_id: string;
  role: 'user' | 'assistant';
  content: string;
  references: ChatAnswerReference[];
  created_at?: string;
}

/** An empty token: there is no further page. */
export interface ChatSessionPage {
  sessions: ChatSessionRecord[];
  next_page_token: string;
}

export interface ChatMessagePage {
  session: ChatSessionRecord | null;
  messages: ChatMessageRecord[];
  next_page_token: string;
}
