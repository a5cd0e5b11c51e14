// What an answer rests on, moment by moment.
import type { ChatAnswerReference } from '../../../api/records/chat';
import { routes } from '../../../core/routes';
import { cutText } from '../../../core/util/text';

interface QuotedSource {
  /** As the answer's marks count: from 1. */
  number: number;
  /** Word for word; empty when the whole moment is meant. */
  quote: string;
}

export interface SourceGroup {
  momentId: number | undefined;
  /** The moment's title and day. */
  origin: string;
  quotes: QuotedSource[];
}

/** "“What was said.” Title · Day", in the quotation marks of the answer's language. */
const quoteAndOrigin = /^(?:“([^]+)”|「([^]+)」)\s*(\S[^\n]*)$/;

export function readReference({ content }: ChatAnswerReference): { quote: string; origin: string } {
  const [, curly, corner, origin] = quoteAndOrigin.exec(content) ?? [];
  return { quote: curly ?? corner ?? '', origin: origin ?? content };
}

/** Of an address: so many say which words are meant. */
const longestLinkedQuote = 160;

/** The line that was said, or the whole moment. */
export function sourceAddress(momentId: number, quote: string): string {
  return routes.momentWords(momentId, cutText(quote, longestLinkedQuote));
}

/** In the order in which the answer names them. */
export function groupSources(references: readonly ChatAnswerReference[]): SourceGroup[] {
  const groups = new Map<string, SourceGroup>();
  references.forEach((reference, index) => {
    const { quote, origin } = readReference(reference);
    const { moment_id: momentId } = reference;
    const key = `${momentId} ${momentId ? '' : origin}`;
    const group = groups.get(key) ?? { momentId, origin, quotes: [] };
    group.quotes.push({ number: index + 1, quote });
    groups.set(key, group);
  });
  return [...groups.values()];
}

/** " [2]" at the end of a line leads nowhere in a text that was copied. */
export function withoutSourceMarks(text: string): string {
  return text.replace(/(?:\s*\[\d{1,3}\])+$/gm, '');
}
