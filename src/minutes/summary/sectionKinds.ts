import {
  BookOpen,
  CalendarDays,
  CircleQuestionMark,
  File,
  FileText,
  FlaskConical,
  Gavel,
  GraduationCap,
  Lightbulb,
  ListTodo,
  Milestone,
  Network,
  Quote,
  Scale,
  Share2,
  Table2,
  Tags,
  TriangleAlert,
  Users,
  Workflow,
  type LucideIcon,
} from 'lucide-react';
import type { SummarySectionKind } from '../../api/records/summaryDocument';

export const sectionKindIcons: Record<SummarySectionKind, LucideIcon> = {
  todo: ListTodo,
  full_content: FileText,
  topics: Tags,
  chapters: BookOpen,
  timeline: Milestone,
  flowchart: Workflow,
  decisions: Gavel,
  table: Table2,
  quotes: Quote,
  mindmap: Network,
  speakers: Users,
  questions: CircleQuestionMark,
  knowledge_points: Lightbulb,
  examples: FlaskConical,
  practice: GraduationCap,
  meeting_overview: CalendarDays,
  risks_issues: TriangleAlert,
  conflicts: Scale,
  knowledge_graph: Share2,
  unknown: File,
};

const tones = ['orange', 'green', 'pink', 'blue'] as const;

/** Neighbours differ in colour. */
export function sectionToneClass(index: number): string {
  const position = Number.isFinite(index) ? Math.max(0, Math.floor(index)) : 0;
  return `pv-final-summary-tone--${tones[position % tones.length]}`;
}
