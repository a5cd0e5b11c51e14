// A talk that was broken off and gone on with has several recordings. Their minutes are read as those of one.
import { isMessage } from '@bufbuild/protobuf';
import type { SummarizeDocument, SummarizeTemplate } from '../../src/schema/gen/summary/v1/document_pb';
import { SourceReferenceSchema } from '../../src/schema/gen/summary/v1/source_pb';
import type { Transcript } from '../../src/schema/gen/summary/v1/transcript_pb';

type Kind = SummarizeTemplate['template']['case'];
type Part = Record<string, unknown>;

/** Each is a whole of its own: two of them stand one after the other. */
const drawings: Kind[] = ['tableTemplate', 'flowchartTemplate', 'mindmapTemplate', 'knowledgeGraphTemplate'];

const people = new Set(['participants', 'speakers']);

/** @param place of the next one among all, as in `reduce` */
export function joinTranscripts(first: Transcript, next: Transcript, place: number): Transcript {
  // Lines that its owner has added have no time.
  const ends = first.segments.map(({ startMs, durationMs = 0n }) => startMs + durationMs);
  const endMs = ends.reduce((latest, end) => (end > latest ? end : latest), 0n);
  const later = next.segments.map((segment) => ({
    ...segment,
    startMs: segment.startMs + endMs,
    // Each recording counts its voices from 1.
    speaker: segment.speaker && {
      ...segment.speaker,
      speakerId: segment.speaker.speakerId && `${place}-${segment.speaker.speakerId}`,
    },
  }));
  return { ...first, segments: [...first.segments, ...later] };
}

/** @param place of the next one among all, as in `reduce` */
export function joinDocuments(
  first: SummarizeDocument,
  next: SummarizeDocument,
  place: number,
): SummarizeDocument {
  const templates = [...first.templates];
  /** Behind the section that the next one followed in its own document. */
  let position = 0;
  for (const template of next.templates) {
    const own = withOtherIds(template, `${place}-`) as SummarizeTemplate;
    const { case: kind } = template.template;
    const same = drawings.includes(kind) ? -1 : templates.findIndex((known) => known.template.case === kind);
    if (same >= 0) {
      templates[same] = joinSections(templates[same]!, own);
      position = same + 1;
    } else templates.splice(position++, 0, own);
  }
  return { ...first, templates };
}

function joinSections(first: SummarizeTemplate, next: SummarizeTemplate): SummarizeTemplate {
  const value = joinParts(first.template.value as unknown as Part, next.template.value as unknown as Part);
  return {
    ...first,
    needsReview: first.needsReview || next.needsReview,
    template: { ...first.template, value } as unknown as SummarizeTemplate['template'],
  };
}

/** Lists go on, lengths add up, and of everything else the first one holds. */
function joinParts(first: Part, next: Part): Part {
  const joined = Object.entries(next).map(([name, value]) => {
    const known = first[name];
    if (people.has(name)) return [name, joinPeople(known as Part[], value as Part[])];
    if (Array.isArray(known)) return [name, [...(known as unknown[]), ...(value as unknown[])]];
    if (typeof known === 'bigint') return [name, known + (value as bigint)];
    if (name === 'fullContent') return [name, [known, value].filter(Boolean).join('\n\n')];
    return [name, known || value];
  });
  return { ...first, ...Object.fromEntries(joined) };
}

/** Whoever was there all the time is named once. */
function joinPeople(first: readonly Part[], next: readonly Part[]): Part[] {
  const joined = [...first];
  for (const item of next) {
    const same = joined.findIndex((known) => nameOf(known) === nameOf(item));
    if (same < 0) joined.push(item);
    // A share of the first part tells nothing of the whole.
    else joined[same] = { ...joinParts(joined[same]!, item), ...('summary' in item && { summary: '' }) };
  }
  return joined;
}

function nameOf({ displayName, speaker }: Part): unknown {
  return displayName ?? (speaker as Part | undefined)?.displayName;
}

/** Both documents number their items from 1. */
function withOtherIds(part: unknown, prefix: string): unknown {
  if (Array.isArray(part)) return part.map((one) => withOtherIds(one, prefix));
  if (typeof part !== 'object' || part === null || isMessage(part, SourceReferenceSchema)) return part;
  return Object.fromEntries(
    Object.entries(part).map(([name, value]) => {
      if (name.endsWith('Id') && value) return [name, prefix + value];
      if (name.endsWith('Ids')) return [name, (value as string[]).map((id) => prefix + id)];
      return [name, withOtherIds(value, prefix)];
    }),
  );
}
