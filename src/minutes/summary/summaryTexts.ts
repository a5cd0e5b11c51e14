// What of a summary document is shown, and the paragraph that leads into it.
import type { SummarySectionRecord } from '../../api/records/summaryDocument';

/** Knowledge graphs have no view. */
export function visibleSections(sections: readonly SummarySectionRecord[]): SummarySectionRecord[] {
  return sections.filter(({ kind }) => kind !== 'knowledge_graph');
}

/** The summary's first paragraph; empty when the full content begins with the same words. */
export function summaryLeadText(summary: string | null | undefined, fullContents: readonly string[]): string {
  const text = summary?.trim() ?? '';
  const begin = withoutSpaces(text);
  if (fullContents.some((content) => withoutSpaces(content).startsWith(begin))) return '';
  return text.split(/\n\s*\n/, 1)[0]!.trim();
}

function withoutSpaces(text: string): string {
  return text.replace(/\s+/g, '');
}
