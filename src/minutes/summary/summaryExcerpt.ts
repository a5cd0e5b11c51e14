// A summary document in a few words, for where it has little room.
import type {
  SummaryDocumentRecord,
  SummarySectionKind,
  SummarySectionOf,
} from '../../api/records/summaryDocument';
import { plainTextOfMarkdown } from '../../core/util/plainMarkdown';
import { cutUnits } from '../../core/util/text';

const mostTopics = 3;
const longestText = 180;

/** At most one of the two is filled. */
interface SummaryExcerptRecord {
  topics: { title: string; summary: string }[];
  text: string;
}

export function summaryExcerpt(document: SummaryDocumentRecord | null | undefined): SummaryExcerptRecord {
  const topics = (firstOfKind(document, 'topics')?.topics ?? [])
    .map(({ title, summary }) => ({ title: title.trim(), summary: summary.trim() }))
    .filter(({ title, summary }) => title || summary)
    .slice(0, mostTopics);
  if (topics.length > 0) return { topics, text: '' };
  const content = firstOfKind(document, 'full_content');
  return {
    topics: [],
    text: content ? clipText(plainTextOfMarkdown(fullContentText(content)), longestText) : '',
  };
}

function firstOfKind<Kind extends SummarySectionKind>(
  document: SummaryDocumentRecord | null | undefined,
  kind: Kind,
) {
  return document?.sections.find((section): section is SummarySectionOf<Kind> => section.kind === kind);
}

export function fullContentText({ content, groups }: SummarySectionOf<'full_content'>): string {
  if (content.trim()) return content;
  return groups
    .flatMap(({ title, items }) => [title, ...items.map(({ text }) => text)])
    .map((piece) => piece.trim())
    .filter(Boolean)
    .join('\n');
}

export function clipText(text: string, limit: number): string {
  if (text.length <= limit) return text;
  return `${cutUnits(text, limit).trimEnd()}…`;
}
