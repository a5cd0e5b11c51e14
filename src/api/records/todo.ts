export type TodoStatus = 'pending' | 'in_progress' | 'completed' | 'cancelled';
export type TodoOrigin = 'suggested' | 'user_created';

/** The task in the minutes that a to-do came from. */
export interface TodoSourceTask {
  document_id: string;
  template_id: string;
  task_id: string;
}

export interface TodoRecord {
  todo_id: string;
  title: string;
  content?: string;
  status?: TodoStatus;
  due_at?: string;
  origin: TodoOrigin;
  source_task?: TodoSourceTask;
  /** Decimal digits. */
  source_moment_id?: string;
  completed_at?: string;
  created_at?: string;
  updated_at?: string;
  etag: string;
}
