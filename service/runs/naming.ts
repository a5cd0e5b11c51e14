// Speakers who get their names after the talk: the transcript calls them so from then on, and so do the minutes that are there.
import { create, fromJsonString, toJson, type JsonValue } from '@bufbuild/protobuf';
import { SpeakerSchema, type Speaker } from '../../src/schema/gen/common/v1/common_pb';
import { SummarizeDocumentSchema, type SummarizeDocument } from '../../src/schema/gen/summary/v1/document_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';
import type { NamedSpeaker } from '../memory/voiceprints';
import type { Moments } from '../moments/moment';
import type { RunStore } from './runs';

interface NamingTools {
  runs: RunStore;
  moments: Moments;
}

/** Answers the lines as they are then; nothing where no name is new. Call it in a transaction. */
export function callByName(
  { runs, moments }: NamingTools,
  momentId: number,
  named: readonly NamedSpeaker[],
): TranscriptSegment[] | undefined {
  if (named.length === 0) return undefined;
  const transcript = runs.transcripts.whole(momentId);
  const speakers = new Map(
    named.map(({ featureId, ...speaker }) => {
      const voiceprint = { featureId, displayNameSnapshot: speaker.displayName, score: 1 };
      return [speaker.speakerId, create(SpeakerSchema, { ...speaker, voiceprint })];
    }),
  );
  const newNameOf = ({ speaker }: TranscriptSegment) =>
    speaker && !speaker.voiceprint ? speakers.get(speaker.speakerId) : undefined;
  if (!transcript?.segments.some(newNameOf)) return undefined;

  const newNames = new Map<string, Speaker>();
  for (const segment of transcript.segments) {
    const speaker = newNameOf(segment);
    if (speaker) newNames.set(segment.speaker!.displayName, speaker);
  }
  // Where two have the same name, the minutes don't tell which of them is meant.
  for (const segment of transcript.segments)
    if (!newNameOf(segment)) newNames.delete(segment.speaker?.displayName ?? '');
  const minutes = runs.documentOf(momentId);
  if (minutes) {
    const document = withNames(minutes.document, newNames);
    runs.keepMinutes(minutes.etag, document, runs.liveSummaryOf(momentId));
    runs.change(minutes.etag, { documentRevision: document.revision });
  }

  const renamed = transcript.segments.map((segment) => ({
    ...segment,
    speaker: newNameOf(segment) ?? segment.speaker,
  }));
  const { revision, segments } = runs.transcripts.keep(momentId, renamed, transcript.userEdited);
  moments.change(momentId, { transcriptRevision: Number(revision) });
  return segments;
}

/** Tasks and quotations hold no more of a speaker than the name. Whole sentences speak only of people who had one already. */
function withNames(document: SummarizeDocument, newNames: ReadonlyMap<string, Speaker>): SummarizeDocument {
  const json = JSON.stringify(toJson(SummarizeDocumentSchema, document), (key, value: JsonValue) => {
    if (typeof value === 'string') return newNames.get(value)?.displayName ?? value;
    const speaker = key === 'speaker' && newNames.get((value as { displayName?: string }).displayName ?? '');
    return speaker ? toJson(SpeakerSchema, speaker) : value;
  });
  return { ...fromJsonString(SummarizeDocumentSchema, json), revision: document.revision + 1n };
}
