// A summary document in a few words, for where it has little room.
import type {
  SummaryDocumentRecord,
  SummarySectionKind,
  SummarySectionOf,
} from '../../api/records/summaryDocument';

const mostTopics = 3;
const longestText = 180;

/** At most one of the two is filled. */
export interface SummaryExcerptRecord {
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

const thematicBreak = /^\s{0,3}([-*_])(\s*\1){2,}\s*$/;
const blockMark = /^\s{0,3}(#{1,6}\s+|>\s?|[-*+]\s+|\d+[.)]\s+)/;

/** One line without any marks. */
export function plainTextOfMarkdown(text: string): string {
  return text
    .replace(/^(```|~~~)[^]*?\n\1.*$/gm, '')
    .split('\n')
    .map((line) => {
      const words = line.replace(blockMark, '');
      return thematicBreak.test(line) || thematicBreak.test(words) ? '' : words;
    })
    .join('\n')
    .replace(/!\[[^\]]*\]\([^)]*\)/g, '')
    .replace(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/(\*\*|__)(.+?)\1/g, '$2')
    .replace(/([*_])(.+?)\1/g, '$2')
    .replace(/`([^`]*)`/g, '$1')
    .replace(/\s+/g, ' ')
    .trim();
}

/** Never ends in half an emoji. */
export function clipText(text: string, limit: number): string {
  if (text.length <= limit) return text;
  return `${text
    .slice(0, limit)
    .replace(/[\uD800-\uDBFF]$/, '')
    .trimEnd()}…`;
}
