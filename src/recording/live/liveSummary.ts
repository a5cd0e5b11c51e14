// A summary that grows while people speak. It comes as numbered changes: all of it, a piece of text to add, or blocks to
// add, replace and remove, each perhaps translated. A change out of turn is never guessed at: the state then waits for
// the next whole one. What changes nothing returns the same object.
import { plainTextOfMarkdown } from '../../core/util/plainMarkdown';

export type LiveSummaryBlockType =
  'title' | 'section_heading' | 'point' | 'table' | 'card_grid' | 'timeline' | 'unspecified';

export interface LiveSummaryBlock {
  block_id: string;
  block_type: LiveSummaryBlockType;
  /** The text shown: the translation when `translated`, else the source text. */
  markdown: string;
  fallback_markdown: string;
  translated?: boolean;
  content_format: 'text' | 'json' | 'unspecified';
  /** Plain text, or the JSON text of a structured block. */
  content: string;
  fallback_content: string;
  content_translated?: boolean;
  /** The transcript segments that the block cites. */
  segment_ids: string[];
}

export interface LiveSummaryState {
  markdown: string;
  /** Empty for a summary that is plain Markdown. */
  blocks: LiveSummaryBlock[];
  /** Of the last change; 0 before the first. */
  revision: number;
  final: boolean;
  /** A change could not be applied; the state waits for a full snapshot. */
  desynced: boolean;
  /** A plain Markdown summary in the interface language. */
  translated: boolean;
}

export const emptyLiveSummary: LiveSummaryState = {
  markdown: '',
  blocks: [],
  revision: 0,
  final: false,
  desynced: false,
  translated: false,
};

/** One change, in the language of the reader where the service has translated it. */
export type LiveSummaryPatch = { revision: number; final: boolean } & (
  | { kind: 'full_markdown' | 'append_text'; text: string; translation: string | undefined }
  | { kind: 'blocks'; full: boolean; deletes: string[]; upserts: LiveSummaryBlock[] }
);

export function applyLiveSummaryPatch(state: LiveSummaryState, patch: LiveSummaryPatch): LiveSummaryState {
  const { revision, final } = patch;
  if (revision <= state.revision) return state;
  const isWhole = patch.kind === 'full_markdown' || (patch.kind === 'blocks' && patch.full);
  const isNext = state.revision > 0 && revision === state.revision + 1;
  if (!isWhole && (state.desynced || !isNext)) return state.desynced ? state : { ...state, desynced: true };

  const applied = { revision, final, desynced: false };
  switch (patch.kind) {
    case 'full_markdown':
      return {
        ...applied,
        blocks: [],
        markdown: patch.translation ?? (state.translated ? state.markdown : patch.text),
        translated: state.translated || patch.translation !== undefined,
      };
    case 'append_text': {
      // A text that the user reads in his language doesn't go on in another.
      const added = patch.translation ?? (state.translated ? '' : patch.text);
      return { ...state, ...applied, markdown: state.markdown + added };
    }
    case 'blocks': {
      const blocks = patch.full
        ? patch.upserts.map((block) => keepTranslation(findBlock(state.blocks, block), block))
        : changeBlocks(state.blocks, patch.deletes, patch.upserts);
      const markdown = blocks.map((block) => block.markdown).join('\n\n');
      return { ...applied, blocks, markdown, translated: false };
    }
  }
}

function changeBlocks(
  present: readonly LiveSummaryBlock[],
  deletes: readonly string[],
  upserts: readonly LiveSummaryBlock[],
): LiveSummaryBlock[] {
  const blocks = present.filter(({ block_id }) => !deletes.includes(block_id));
  for (const upsert of upserts) {
    const previous = findBlock(blocks, upsert);
    const place = previous ? blocks.indexOf(previous) : blocks.length;
    blocks[place] = keepTranslation(previous, upsert);
  }
  return blocks;
}

function findBlock(blocks: readonly LiveSummaryBlock[], { block_id }: LiveSummaryBlock) {
  return blocks.find((block) => block.block_id === block_id);
}

/** A block never falls back from the reader's language to that of the speakers. */
function keepTranslation(previous: LiveSummaryBlock | undefined, block: LiveSummaryBlock): LiveSummaryBlock {
  const kept = { ...block };
  if (!block.translated && previous?.translated) {
    kept.markdown = previous.markdown;
    kept.translated = true;
  }
  const isSameForm =
    previous?.block_type === block.block_type && previous.content_format === block.content_format;
  if (!block.content_translated && previous?.content_translated && isSameForm) {
    kept.content = previous.content;
    kept.content_translated = true;
  }
  return kept;
}

/** For segments that were revised away. */
export function dropSegmentRefs(state: LiveSummaryState, segmentIds: readonly string[]): LiveSummaryState {
  const dropped = new Set(segmentIds);
  const cites = (block: LiveSummaryBlock) => block.segment_ids.some((id) => dropped.has(id));
  if (!state.blocks.some(cites)) return state;
  const blocks = state.blocks.map((block) =>
    cites(block) ? { ...block, segment_ids: block.segment_ids.filter((id) => !dropped.has(id)) } : block,
  );
  return { ...state, blocks };
}

export interface LiveSummarySection {
  id: string;
  heading: LiveSummaryBlock;
  blocks: LiveSummaryBlock[];
}

export interface LiveSummaryGrouping {
  title?: LiveSummaryBlock;
  /** What stands before the first section. */
  lead: LiveSummaryBlock[];
  sections: LiveSummarySection[];
}

/** Nothing when there is no section heading: such blocks are a flat list. */
export function groupSummaryBlocks(blocks: readonly LiveSummaryBlock[]): LiveSummaryGrouping | undefined {
  const grouping: LiveSummaryGrouping = { lead: [], sections: [] };
  for (const block of blocks) {
    const section = grouping.sections.at(-1);
    if (block.block_type === 'section_heading') {
      grouping.sections.push({ id: block.block_id, heading: block, blocks: [] });
    } else if (section) {
      section.blocks.push(block);
    } else if (block.block_type === 'title' && !grouping.title) {
      grouping.title = block;
    } else {
      grouping.lead.push(block);
    }
  }
  return grouping.sections.length > 0 ? grouping : undefined;
}

/** One line without marks, for titles and headings. */
export function summaryBlockPlainText({ markdown }: LiveSummaryBlock): string {
  return plainTextOfMarkdown(markdown) || markdown;
}
