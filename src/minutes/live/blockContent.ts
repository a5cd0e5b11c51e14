// Tables, card grids and timelines arrive as JSON that a language model wrote. Only what has exactly the expected shape is
// drawn; anything else shows the block's Markdown.
import { isPlainObject } from '../../core/util/isPlainObject';
import type { LiveSummaryBlock, LiveSummaryBlockType } from '../../recording/live/liveSummary';

export interface TableContent {
  type: 'table';
  caption: string;
  headers: string[];
  rows: string[][];
}

export interface CardGridContent {
  type: 'card_grid';
  label: string;
  cards: { title: string; items: string[] }[];
}

export interface TimelineContent {
  type: 'timeline';
  label: string;
  nodes: { label: string; description: string }[];
}

export type StructuredBlockContent = TableContent | CardGridContent | TimelineContent;

type JsonObject = Record<string, unknown>;

export function structuredBlockContent(block: LiveSummaryBlock): StructuredBlockContent | undefined {
  const isOtherLanguage = block.translated && !block.content_translated;
  if (isOtherLanguage || block.content_format !== 'json') return undefined;
  const object = parseJsonObject(block.content);
  const content = object && validateStructuredBlock(block.block_type, object);
  if (!content || !block.content_translated) return content;
  // A translation may change the words and nothing else.
  const source = parseJsonObject(block.fallback_content);
  const isFaithful =
    source && validateStructuredBlock(block.block_type, source) && sameJsonShape(object, source);
  return isFaithful ? content : undefined;
}

/** The words of a block that needs no Markdown. */
export function blockPlainTextContent(block: LiveSummaryBlock): string | undefined {
  if (block.translated && !block.content_translated) return undefined;
  const isText =
    block.content_format === 'text' ||
    (block.content_format === 'unspecified' && plainTypes.has(block.block_type));
  return (isText && block.content.trim()) || undefined;
}

const plainTypes: ReadonlySet<LiveSummaryBlockType> = new Set(['title', 'section_heading', 'point']);

function validateStructuredBlock(
  type: LiveSummaryBlockType,
  object: JsonObject,
): StructuredBlockContent | undefined {
  if (type === 'table') return parseTableBlock(object);
  if (type === 'card_grid') return parseCardGridBlock(object);
  if (type === 'timeline') return parseTimelineBlock(object);
  return undefined;
}

function parseTableBlock({ caption, headers, rows }: JsonObject): TableContent | undefined {
  if (!isLine(caption) || !isListOf(headers, isWords, 2, 8)) return undefined;
  const isRow = (row: unknown) => isListOf(row, isLine, headers.length, headers.length);
  return isListOf<string[]>(rows, isRow, 2, 15) ? { type: 'table', caption, headers, rows } : undefined;
}

function parseCardGridBlock({ label, cards }: JsonObject): CardGridContent | undefined {
  const isCard = (card: unknown) =>
    isPlainObject(card) && isWords(card.title) && isListOf(card.items, isWords, 1, 8);
  if (!isWords(label) || !isListOf<CardGridContent['cards'][number]>(cards, isCard, 2, 6)) return undefined;
  return { type: 'card_grid', label, cards: cards.map(({ title, items }) => ({ title, items })) };
}

function parseTimelineBlock({ label, nodes }: JsonObject): TimelineContent | undefined {
  const isNode = (node: unknown) =>
    isPlainObject(node) && isWords(node.label) && ['string', 'undefined'].includes(typeof node.description);
  if (!isWords(label) || !isListOf<{ label: string; description?: string }>(nodes, isNode, 2, 12))
    return undefined;
  return {
    type: 'timeline',
    label,
    nodes: nodes.map(({ label, description = '' }) => ({ label, description })),
  };
}

function parseJsonObject(text: string): JsonObject | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return isPlainObject(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** Texts may differ; lists, keys, numbers and switches may not. */
function sameJsonShape(a: unknown, b: unknown): boolean {
  if (Array.isArray(a) || Array.isArray(b)) {
    return (
      Array.isArray(a) &&
      Array.isArray(b) &&
      a.length === b.length &&
      a.every((item, index) => sameJsonShape(item, b[index]))
    );
  }
  if (isPlainObject(a) || isPlainObject(b)) {
    if (!isPlainObject(a) || !isPlainObject(b)) return false;
    const keys = Object.keys(a);
    return (
      keys.length === Object.keys(b).length &&
      keys.every((key) => Object.hasOwn(b, key) && sameJsonShape(a[key], b[key]))
    );
  }
  return (typeof a === 'string' && typeof b === 'string') || a === b;
}

function isLine(value: unknown): value is string {
  return typeof value === 'string' && !/[\r\n]/.test(value);
}

function isWords(value: unknown): value is string {
  return isLine(value) && value.trim() !== '';
}

function isListOf<Item = string>(
  value: unknown,
  isItem: (item: unknown) => boolean,
  least: number,
  most: number,
): value is Item[] {
  return Array.isArray(value) && value.length >= least && value.length <= most && value.every(isItem);
}
