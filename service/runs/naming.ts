// Speakers who get their names after the talk: the transcript calls them so from then on, and so do the minutes that are there.
import { create, isMessage } from '@bufbuild/protobuf';
import { SpeakerSchema, type Speaker } from '../../src/schema/gen/common/v1/common_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';
import type { NamedSpeaker } from '../memory/voiceprints';
import { isRealName } from '../minutes/people';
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
  const renamed = transcript.segments.map((segment) => ({
    ...segment,
    speaker: newNameOf(segment) ?? segment.speaker,
  }));
  const { revision, segments } = runs.transcripts.keep(momentId, renamed, transcript.userEdited);
  const minutes = runs.documentOf(momentId);
  if (minutes) {
    const document = withNames({ ...minutes.document, revision: minutes.document.revision + 1n }, newNames);
    runs.keepMinutes(minutes.etag, document, runs.liveSummaryOf(momentId));
    // Minutes of the same words as before are minutes of these.
    const isUpToDate = runs.find(minutes.etag)?.run.transcriptRevision === transcript.revision;
    runs.change(minutes.etag, {
      documentRevision: document.revision,
      ...(isUpToDate && { transcriptRevision: revision }),
    });
  }
  moments.change(momentId, { transcriptRevision: Number(revision) });
  return segments;
}

/** The names that speakers got between two states of a transcript. Undefined where more has changed than that. */
export function newNamesSince(
  before: readonly TranscriptSegment[],
  now: readonly TranscriptSegment[],
): Map<string, Speaker> | undefined {
  if (before.length !== now.length) return undefined;
  const names = new Map<string, Speaker>();
  for (const [index, { text, segmentId, speaker }] of now.entries()) {
    const old = before[index]!;
    if (old.segmentId !== segmentId || old.text !== text || !old.speaker !== !speaker) return undefined;
    if (!speaker) continue;
    const oldName = old.speaker!.displayName;
    const known = names.get(oldName) ?? speaker;
    // Somebody else said this line.
    if (known.displayName !== speaker.displayName) return undefined;
    names.set(oldName, known);
  }
  return names;
}

/** A copy of minutes in which speakers have their new names, also in sentences about "Speaker 1". */
export function withNames<Minutes>(minutes: Minutes, newNames: ReadonlyMap<string, Speaker>): Minutes {
  const numbered = [...newNames.keys()].filter((name) => !isRealName(name) && /\d$/.test(name));
  const inSentences = new RegExp(`(?:${numbered.join('|')})(?!\\d)`, 'g');
  const nameOf = (old: string) => newNames.get(old)?.displayName ?? old;
  const renamed = (part: unknown): unknown => {
    if (typeof part === 'string')
      return numbered.length > 0 ? nameOf(part).replace(inSentences, nameOf) : nameOf(part);
    if (Array.isArray(part)) return part.map(renamed);
    if (typeof part !== 'object' || part === null) return part;
    if (isMessage(part, SpeakerSchema)) return newNames.get(part.displayName) ?? part;
    return Object.fromEntries(Object.entries(part).map(([name, own]) => [name, renamed(own)]));
  };
  return renamed(minutes) as Minutes;
}
