// Minutes are older than the corrections of their transcript. What its owner has taken out of that, others don't read in them either.
import { isMessage } from '@bufbuild/protobuf';
import type { SummarizeDocument } from '../../src/schema/gen/summary/v1/document_pb';
import { MeetingParticipantSchema } from '../../src/schema/gen/summary/v1/sections_more_pb';
import { SourceReferenceSchema, type SourceReference } from '../../src/schema/gen/summary/v1/source_pb';
import { TranscriptSegmentOrigin, type Transcript } from '../../src/schema/gen/summary/v1/transcript_pb';

/** Lines that were changed or deleted after the minutes had been written, as they were then, by the ids of their segments. */
export type OldLines = Record<string, string>;

export interface PublicMinutes {
  document: SummarizeDocument;
  /** Empty where it would tell what was taken out. */
  summary: string;
}

/** The same minutes without items that rest on words which are gone, and without texts that repeat such words. */
export function withoutTakenOut(
  { document, summary }: PublicMinutes,
  { segments, userEdited }: Transcript,
  oldLines: OldLines,
): PublicMinutes {
  if (!userEdited) return { document, summary };
  const speakers = new Set(segments.map(({ speaker }) => speaker?.displayName));
  const lines = new Map(segments.map(({ segmentId, text }) => [segmentId, [text]]));
  /** Phrases that only the old lines had. */
  const gone = new Set<string>();
  for (const [segmentId, old] of Object.entries(oldLines)) {
    const line = lines.get(segmentId);
    if (line && isRespelled(old, line[0]!)) line.push(old);
    else for (const phrase of phrasesIn(old)) gone.add(phrase);
  }
  if (gone.size > 0)
    for (const text of [...speakers, ...[...lines.values()].flat()])
      for (const phrase of phrasesIn(text ?? '')) gone.delete(phrase);

  const isAllowed = (text: string) => gone.size === 0 || !phrasesIn(text).some((phrase) => gone.has(phrase));

  // A long line is often corrected by cutting it in two.
  const added = segments.filter(({ origin }) => origin === TranscriptSegmentOrigin.USER_ADDED);
  function isStillSaid({ locator, text }: SourceReference): boolean {
    if (locator.case !== 'transcriptRange') return true;
    const line = lines.get(locator.value.segmentId) ?? [];
    return [...line, ...added.map((one) => one.text)].some((words) => words.includes(text));
  }

  /** Names the words that it rests on. */
  const isItem = (part: unknown): part is object =>
    typeof part === 'object' && part !== null && ('sources' in part || 'source' in part);
  const hasItems = (part: unknown): boolean =>
    isItem(part) || (typeof part === 'object' && part !== null && Object.values(part).some(hasItems));

  /** Items inside of others are asked for themselves. */
  function mayStay(part: unknown): boolean {
    if (typeof part === 'string') return isAllowed(part);
    if (isMessage(part, SourceReferenceSchema)) return isStillSaid(part);
    return textsAndPartsOf(part).every(([, own]) => isItem(own) || mayStay(own));
  }

  function hasToGo(part: unknown): boolean {
    // Whoever speaks in the transcript was there, whatever he said.
    const isPresent = isMessage(part, MeetingParticipantSchema) && speakers.has(part.displayName);
    return isItem(part) && !isPresent && !mayStay(part);
  }

  let isWhole = true;
  /** Lists lose the items that have to go. Others, such as an overview, lose their own texts and keep the items inside. */
  function rest(part: unknown): unknown {
    if (typeof part === 'string') return isAllowed(part) ? part : '';
    if (Array.isArray(part))
      return part.flatMap((one) => {
        if (isMessage(one, SourceReferenceSchema)) return isStillSaid(one) ? one : [];
        if (hasToGo(one)) {
          isWhole = false;
          return [];
        }
        const left = rest(one);
        return hasItems(one) && !hasItems(left) ? [] : [left];
      });
    const isSilent = hasToGo(part);
    if (isSilent) isWhole = false;
    const left = textsAndPartsOf(part).map(([name, own]) => [
      name,
      isSilent && typeof own === 'string' ? '' : rest(own),
    ]);
    return left.length > 0 ? { ...(part as object), ...Object.fromEntries(left) } : part;
  }

  const left = rest(document) as SummarizeDocument;
  if (isWhole) return { document: left, summary: isAllowed(summary) ? summary : '' };
  // Tables and the summary name no sources: they may tell the same in other words.
  return { document: { ...left, templates: left.templates.filter(hasItems) }, summary: '' };
}

/** Without ids and the like. */
function textsAndPartsOf(part: unknown): [string, unknown][] {
  if (typeof part !== 'object' || part === null) return [];
  return Object.entries(part).filter(([name]) => !/^(?:\$typeName|case|language)$|Ids?$/.test(name));
}

const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' });

/** In lower case, with a full stop before and after each sentence and after a speaker's name, and without the backslashes of Markdown. */
function wordsIn(text: string): string[] {
  const pieces = [...segmenter.segment(`.${text.replaceAll('\\', '').toLowerCase()}.`)];
  return pieces
    .filter(({ segment, isWordLike }) => isWordLike || /[.!?。！？…:：]/.test(segment))
    .map(({ segment, isWordLike }) => (isWordLike ? segment : '.'))
    .filter((word, index, words) => word !== '.' || words[index - 1] !== '.');
}

/** Each word, and each three in a row: "we", "let", "Tom" and "go" may all be said elsewhere, "let Tom go" isn't. */
function phrasesIn(text: string): string[] {
  const words = wordsIn(text);
  return [...words, ...words.slice(2).map((word, index) => `${words[index]} ${words[index + 1]} ${word}`)];
}

/** Only misspelt words were corrected, as in "the tikets": what was made of them still holds. */
function isRespelled(old: string, now: string): boolean {
  const [before, after] = [old, now].map((text) => wordsIn(text).filter((word) => word !== '.'));
  return before!.length === after!.length && before!.every((word, index) => isAlike(word, after![index]!));
}

/** Most letters are the same, at the beginning and at the end. Another number is never the same. */
function isAlike(one: string, other: string): boolean {
  if (one === other) return true;
  if (/\d/.test(one + other)) return false;
  const shorter = Math.min(one.length, other.length);
  let start = 0;
  while (start < shorter && one[start] === other[start]) start += 1;
  let end = 0;
  while (end < shorter - start && one.at(-1 - end) === other.at(-1 - end)) end += 1;
  return start + end > Math.max(one.length, other.length) / 2;
}
