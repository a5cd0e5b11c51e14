// Reads the service's changes of a live summary: those of a running recording, of a moment's minutes and of a public
// session. Apart from the model itself, which the first page loads without the schema.
import { defaultedNames } from '../../api/convert/enumMaps';
import { pickTranslation } from '../../core/language/pickTranslation';
import type { RealtimeLiveSummary } from '../../schema/gen/parlevo/v1/realtime_transcribe_pb';
import {
  LiveSummaryBlockType,
  LiveSummaryContentFormat,
  type RealtimeLiveSummaryBlock,
  type RealtimeLiveSummaryPayload,
} from '../../schema/gen/summary/v1/realtime_pb';
import { scopedSegmentId } from './lines';
import type { LiveSummaryBlock, LiveSummaryPatch } from './liveSummary';

const blockTypeNames = defaultedNames('unspecified', {
  [LiveSummaryBlockType.TITLE]: 'title',
  [LiveSummaryBlockType.SECTION_HEADING]: 'section_heading',
  [LiveSummaryBlockType.POINT]: 'point',
  [LiveSummaryBlockType.TABLE]: 'table',
  [LiveSummaryBlockType.CARD_GRID]: 'card_grid',
  [LiveSummaryBlockType.TIMELINE]: 'timeline',
});

const contentFormatNames = defaultedNames('unspecified', {
  [LiveSummaryContentFormat.TEXT]: 'text',
  [LiveSummaryContentFormat.JSON]: 'json',
});

/**
 * Nothing for an event without a change.
 * @param scope the session whose segments the blocks cite, see `scopedSegmentId`
 */
export function toLiveSummaryPatch(
  event: RealtimeLiveSummary | RealtimeLiveSummaryPayload,
  language: string,
  scope = '',
): LiveSummaryPatch | undefined {
  const { change } = event;
  const applied = { revision: Number(event.revision), final: event.final };
  switch (change.case) {
    case 'fullMarkdown':
    case 'appendText':
      return {
        ...applied,
        kind: change.case === 'fullMarkdown' ? 'full_markdown' : 'append_text',
        text: change.value,
        translation: pickTranslation(event.translations, language)?.markdown,
      };
    case 'blocks': {
      const { full, deletes, upserts } = change.value;
      return {
        ...applied,
        kind: 'blocks',
        full,
        deletes,
        upserts: upserts.map((block) => toBlock(block, language, scope)),
      };
    }
    default:
      return undefined;
  }
}

function toBlock(block: RealtimeLiveSummaryBlock, language: string, scope: string): LiveSummaryBlock {
  const markdown = pickTranslation(block.translations, language)?.markdown;
  const content = pickTranslation(block.contentTranslations, language)?.text;
  return {
    block_id: block.blockId,
    block_type: blockTypeNames(block.blockType),
    markdown: markdown ?? block.markdown,
    fallback_markdown: block.markdown,
    translated: markdown !== undefined,
    content_format: contentFormatNames(block.contentFormat),
    content: content ?? block.content,
    fallback_content: block.content,
    content_translated: content !== undefined,
    segment_ids: block.sources
      .map(({ locator }) =>
        locator.case === 'transcriptRange' ? scopedSegmentId(scope, locator.value.segmentId) : '',
      )
      .filter(Boolean),
  };
}
