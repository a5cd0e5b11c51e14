// The finished minutes: a document of sections, each of one of nineteen kinds.

/** Where a statement comes from: a stretch of the transcript, or of a written text. */
export type SourceLocator =
  | { kind: 'transcript'; segment_id: string; start_ms: number; duration_ms: number }
  | { kind: 'text'; start_offset: number; length: number };

/**
 * The words of the passage are there even when the locator is missing, so a reference can be shown
 * though it can't be jumped to. With a locator, look at its `kind` first: a transcript is measured
 * in milliseconds, a text by offset and length.
 */
export interface SourceReferenceRecord {
  speaker?: string;
  text: string;
  locator?: SourceLocator;
}

export interface SummaryDocumentRecord {
  document_id: string;
  title?: string;
  revision: number;
  generated_at?: string;
  sections: SummarySectionRecord[];
}

/**
 * What each section has whatever its kind, so a heading can be shown without a look at `kind`.
 * `needs_review` here stands beside the flags of the same name on single tasks, points or risks;
 * the types don't derive one from the other.
 */
interface SectionBase {
  id: string;
  title: string;
  needs_review: boolean;
  origin: 'user_edited' | 'generated';
  last_edited_at?: string;
}

/**
 * Told apart by `kind`: after a check of it the compiler knows which fields are there. A member
 * added here enters `SummarySectionRecord` and `SummarySectionKind` by itself.
 */
export type SummarySectionContent =
  | { kind: 'todo'; tasks: SummaryTaskRecord[] }
  | { kind: 'full_content'; content: string; groups: ContentGroup[] }
  | { kind: 'topics'; topics: Topic[] }
  | { kind: 'chapters'; chapters: Chapter[] }
  | { kind: 'timeline'; events: TimelineEvent[] }
  | { kind: 'flowchart'; nodes: FlowchartNode[]; edges: FlowchartEdge[] }
  | { kind: 'decisions'; decisions: Decision[] }
  | { kind: 'table'; columns: TableColumn[]; rows: TableRow[] }
  | { kind: 'quotes'; quotes: Quote[] }
  | { kind: 'mindmap'; root?: MindmapNode }
  | { kind: 'speakers'; speakers: SpeakerSummary[] }
  | { kind: 'questions'; questions: Question[] }
  | { kind: 'knowledge_points'; points: KnowledgePoint[] }
  | { kind: 'examples'; examples: LearningExample[] }
  | { kind: 'practice'; items: PracticeItem[] }
  | {
      kind: 'meeting_overview';
      objective: string;
      started_at?: string;
      duration_ms?: number;
      participants: MeetingParticipant[];
    }
  | { kind: 'risks_issues'; items: RiskIssue[] }
  | { kind: 'conflicts'; conflicts: Conflict[] }
  | { kind: 'knowledge_graph'; nodes: KnowledgeGraphNode[]; edges: KnowledgeGraphEdge[] }
  /** A kind that a later schema adds: only its heading can be shown. */
  | { kind: 'unknown'; raw_case: string };

export type SummarySectionRecord = SectionBase & SummarySectionContent;

export type SummarySectionKind = SummarySectionRecord['kind'];

/** One kind of section: `SummarySectionOf<'todo'>`. */
export type SummarySectionOf<Kind extends SummarySectionKind> = Extract<SummarySectionRecord, { kind: Kind }>;

type TaskStatus = 'pending' | 'in_progress' | 'completed' | 'cancelled';

export interface SummaryTaskRecord {
  id: string;
  title: string;
  content: string;
  assignee?: string;
  status: TaskStatus;
  due_at?: string;
  /** The same task in another system; the address comes from outside. */
  external_task?: { provider: string; uri: string };
  sources: SourceReferenceRecord[];
  needs_review: boolean;
}

export interface ContentGroup {
  title: string;
  items: ContentItem[];
}

export interface ContentItem {
  text: string;
  kind: 'normal' | 'decision' | 'action' | 'risk' | 'question';
  assignee_hint?: string;
  sources: SourceReferenceRecord[];
}

interface Topic {
  title: string;
  summary: string;
  sources: SourceReferenceRecord[];
}

interface Chapter extends Topic {
  key_points: string[];
}

export interface TimelineEvent {
  title: string;
  content: string;
  /** An ISO time, or words such as "in spring" when `time_is_text`. */
  time?: string;
  /**
   * Look at this before reading `time` as a date: `new Date('in spring')` gives an invalid date,
   * not an error. `time` may be absent with either value.
   */
  time_is_text: boolean;
  sources: SourceReferenceRecord[];
}

export interface FlowchartNode {
  /**
   * The name by which edges point at this node in `from` and `to`.
   */
  id: string;
  title: string;
  content?: string;
  type: 'start' | 'step' | 'decision' | 'end';
  sources: SourceReferenceRecord[];
}

/** May name nodes that the flowchart lacks. */
export interface FlowchartEdge {
  from: string;
  to: string;
  label?: string;
}

export interface Decision {
  title: string;
  content: string;
  reason?: string;
  owner?: string;
  sources: SourceReferenceRecord[];
}

interface TableColumn {
  /**
   * The key into the `cells` of each row: for a column `c1` the text is `row.cells['c1']`, which
   * is undefined where the row has no such cell.
   */
  id: string;
  title: string;
}

interface TableRow {
  id: string;
  /** By column id; a column may lack its cell. The object inherits nothing, so any id is safe to look up. */
  cells: { [columnId: string]: string };
}

export interface Quote {
  content: string;
  speaker?: string;
  context?: string;
  /**
   * A single reference that may be absent, not a list that may be empty as in `Decision` or
   * `Question`.
   */
  source?: SourceReferenceRecord;
}

export interface MindmapNode {
  title: string;
  content?: string;
  /**
   * Never absent: a leaf has an empty list, so a recursive walk ends there without a further
   * check.
   */
  children: MindmapNode[];
}

interface SpeakerSummary {
  name: string;
  summary: string;
  key_points: string[];
  sources: SourceReferenceRecord[];
}

export interface Question {
  question: string;
  /** Absent while the question is open. */
  answer?: string;
  sources: SourceReferenceRecord[];
}

export interface KnowledgePoint {
  id: string;
  title: string;
  definition: string;
  explanation?: string;
  sources: SourceReferenceRecord[];
  needs_review: boolean;
}

export interface LearningExample {
  id: string;
  title: string;
  context: string;
  steps: string[];
  takeaway?: string;
  sources: SourceReferenceRecord[];
  needs_review: boolean;
}

/**
 * `correct_ids` refers to the ids of the item's `options`, not to their positions: with options
 * `a` and `b`, `['b']` means `b` in whatever order they are shown. `none` stands for a missing
 * answer, so `answer` itself is never absent.
 */
export type PracticeAnswer =
  { kind: 'choice'; correct_ids: string[] } | { kind: 'text'; text: string } | { kind: 'none' };

export interface PracticeItem {
  id: string;
  question: string;
  /**
   * The types don't tie this to `answer.kind`, so code that reads the answer has to narrow by the
   * answer's own kind.
   */
  type: 'single_choice' | 'multiple_choice' | 'true_false' | 'short_answer';
  difficulty?: 'basic' | 'intermediate' | 'advanced';
  options: { id: string; content: string }[];
  answer: PracticeAnswer;
  explanation?: string;
  sources: SourceReferenceRecord[];
  needs_review: boolean;
}

export interface MeetingParticipant {
  id: string;
  name: string;
  role: 'organizer' | 'host' | 'attendee' | 'observer' | 'unknown';
  attendance: 'present' | 'absent' | 'partial' | 'unknown';
  needs_review: boolean;
}

export interface RiskIssue {
  id: string;
  title: string;
  description: string;
  impact?: string;
  mitigation?: string;
  type: 'risk' | 'issue' | 'blocker';
  /**
   * `unknown` is a value, not an absence, so a sort or a colour by severity needs a place for it.
   */
  severity: 'low' | 'medium' | 'high' | 'critical' | 'unknown';
  status: 'open' | 'mitigating' | 'resolved' | 'accepted' | 'unknown';
  owner?: string;
  due_at?: string;
  sources: SourceReferenceRecord[];
  needs_review: boolean;
}

export interface ConflictPosition {
  speaker: string;
  position: string;
  rationale?: string;
}

export interface Conflict {
  id: string;
  title: string;
  description: string;
  resolution?: string;
  type: 'fact' | 'viewpoint' | 'requirement';
  status: 'open' | 'resolved' | 'deferred';
  positions: ConflictPosition[];
  sources: SourceReferenceRecord[];
  needs_review: boolean;
}

export interface KnowledgeGraphNode {
  id: string;
  label: string;
  type: 'person' | 'topic' | 'issue' | 'artifact' | 'decision';
  description?: string;
  sources: SourceReferenceRecord[];
}

/** Both ends are nodes of the same section. */
export interface KnowledgeGraphEdge {
  /**
   * Both ends hold the `id` of a node, not its `label`.
   */
  from: string;
  to: string;
  label: string;
  sources: SourceReferenceRecord[];
}
