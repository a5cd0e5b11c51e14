// What a moment holds, and what can be made of it.
import type { MomentDetailRecord, MomentSourceRecord } from '../../../api/records/moment';
import { hasChosenTitle } from '../../../recording/moments/chosenTitles';
import {
  hasTranscriptText,
  hasWarningCode,
  momentWarningCodes,
} from '../../../recording/moments/momentDetail';

/**
 * Written in lower case and without parameters, as mimeTypeOf returns them.
 */
const textFileTypes = ['text/plain', 'text/markdown', 'text/x-markdown', 'application/markdown'];

/** What lists call it as well: where nobody has named it, the minutes do. */
export function shownTitle({ moment, summary_document }: MomentDetailRecord): string {
  // A chosen title makes the first part false, and a missing or blank title of the minutes is
  // falsy too; both end at moment.title.
  return (!hasChosenTitle(moment) && summary_document?.title?.trim()) || moment.title;
}

export function hasMomentSummary({ moment, summary_document }: MomentDetailRecord): boolean {
  return isText(moment.summary) || (summary_document?.sections.length ?? 0) > 0;
}

/** Minutes can be made of it. */
export function hasSummarizableContent({ moment, sources }: MomentDetailRecord): boolean {
  // One fitting source is enough. Audio and video count only with a known length: a duration of 0
  // or none rules them out, but not a text beside them.
  return sources.some(
    (source) =>
      isReadableSource(source) || isImageSource(source) || (moment.duration_sec && isMediaSource(source)),
  );
}

function isReadableSource(source: MomentSourceRecord): boolean {
  return isText(source.text) || (source.type === 'link' && isText(source.uri)) || isTextFileSource(source);
}

function isTextFileSource(source: MomentSourceRecord): boolean {
  // The type must be 'file' as well: a source of type 'pdf' fails here whatever its size.
  return source.type === 'file' && isStored(source) && textFileTypes.includes(mimeTypeOf(source));
}

function isImageSource(source: MomentSourceRecord): boolean {
  return source.type === 'image' && isStored(source) && mimeTypeOf(source).startsWith('image/');
}

function isMediaSource(source: MomentSourceRecord): boolean {
  // Unlike files and pictures, a recording is asked for an address, not for an asset id.
  return isText(source.uri) && hasSize(source) && /^(audio|video)\//.test(mimeTypeOf(source));
}

export function hasTranscriptContent(detail: MomentDetailRecord): boolean {
  // Text that came with a source counts too, so a moment without any speech can have content here.
  return hasTranscriptText(detail) || detail.sources.some(({ text }) => isText(text));
}

/** There is no transcript yet, but one may still come. */
export function isTranscriptPending(
  { moment, warnings }: MomentDetailRecord,
  { loading, processing }: { loading: boolean; processing: boolean },
): boolean {
  // Comes first, because this warning settles the matter even while the moment is loading or
  // processing.
  if (hasWarningCode(warnings, momentWarningCodes.INCLUDE_NOT_APPLICABLE)) return false;
  return loading || processing || moment.status === 'pending' || moment.status === 'processing';
}

function isStored(source: MomentSourceRecord): boolean {
  return source.asset_id !== undefined && hasSize(source);
}

/**
 * A size that was not given counts as 0, so such a source is treated as empty.
 */
function hasSize({ size_bytes = 0 }: MomentSourceRecord): boolean {
  return size_bytes > 0;
}

/** Without parameters such as the character set. */
function mimeTypeOf({ mime_type = '' }: MomentSourceRecord): string {
  // 'Text/Plain; charset=utf-8' becomes 'text/plain'. Splitting always gives at least one part, so
  // the first is there even for an empty type.
  return mime_type.split(';', 1)[0]!.trim().toLowerCase();
}

/**
 * Null, undefined and mere white space are all no text.
 */
function isText(text: string | null | undefined): boolean {
  return Boolean(text?.trim());
}
