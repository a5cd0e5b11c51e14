// The minutes of a session, as far as they are written, from the moments that hold its recordings.
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  ConferenceSpeakerBindingOrigin,
  type ConferenceSessionInput,
  type ConferenceSpeaker,
  type ConferenceSpeakerBindingSchema,
} from '../../src/schema/gen/parlevo/v1/conference_pb';
import { MomentStatus, MomentType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { TranscriptSchema, type Transcript } from '../../src/schema/gen/summary/v1/transcript_pb';
import { forStrangers, minutesForStrangers } from '../core/forStrangers';
import { sameName } from '../memory/names';
import type { Moment, Moments } from '../moments/moment';
import type { RunStore } from '../runs/runs';
import { joinDocuments, joinTranscripts } from './joinMinutes';

export type MinutesReader = ReturnType<typeof createMinutesReader>;

export function createMinutesReader(
  moments: Pick<Moments, 'find'>,
  runs: Pick<RunStore, 'documentOf' | 'transcripts'>,
) {
  /** Changes with whatever `read` reads of the moments. */
  const versionOf = (momentIds: readonly number[]) =>
    momentIds.map((id) => `${id} ${moments.find(id)?.updatedAt}`).join(' ');

  function readOne(moment: Moment, title: string) {
    const minutes = runs.documentOf(moment.id);
    const transcript = runs.transcripts.whole(moment.id);
    return {
      document: minutes && minutesForStrangers(minutes, transcript, title).document,
      transcript,
      isStillToCome: !minutes && isStillToCome(moment),
    };
  }

  function read(
    momentIds: readonly number[],
    { title, speakers }: Pick<ConferenceSessionInput, 'title' | 'speakers'>,
  ) {
    const parts = momentIds.flatMap((id) => moments.find(id) ?? []).map((moment) => readOne(moment, title));
    const transcripts = parts.flatMap(({ transcript }) => transcript ?? []);
    const documents = parts.flatMap(({ document }) => document ?? []);
    const transcript = transcripts.length > 0 ? transcripts.reduce(joinTranscripts) : undefined;
    return {
      document: documents.length > 0 ? documents.reduce(joinDocuments) : undefined,
      transcript: transcript && forStrangers(TranscriptSchema, transcript),
      // The page asks again as long as it reads this.
      warnings: parts.some((part) => part.isStillToCome) ? [{ code: 'PARLEVO_INCLUDE_NOT_READY' }] : [],
      speakerBindings: transcript && bindingsOf(transcript, speakers),
    };
  }
  return { read, versionOf };
}

/** A recording gets its minutes by itself; a picture or a file only when its owner asks for them. */
function isStillToCome({ type, status }: Moment): boolean {
  if (status === MomentStatus.DONE || status === MomentStatus.FAILED) return false;
  return type === MomentType.CONVERSATION || status !== MomentStatus.UPLOADED;
}

/** Whoever is called in the transcript like a speaker of the programme is that speaker. */
function bindingsOf(
  { segments }: Transcript,
  speakers: readonly ConferenceSpeaker[],
): MessageInitShape<typeof ConferenceSpeakerBindingSchema>[] {
  const heard = new Map(segments.map(({ speaker }) => [speaker?.speakerId, speaker]));
  return [...heard.values()].flatMap((voice) => {
    const speaker = speakers.find(({ name }) => voice?.speakerId && sameName(name, voice.displayName));
    if (!voice || !speaker) return [];
    const { voiceprint } = voice;
    return {
      transcriptSpeakerId: voice.speakerId,
      speakerId: speaker.speakerId,
      origin: voiceprint ? ConferenceSpeakerBindingOrigin.VOICEPRINT : ConferenceSpeakerBindingOrigin.MANUAL,
      confidence: voiceprint?.score,
    };
  });
}
