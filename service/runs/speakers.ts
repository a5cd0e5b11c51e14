// Who said which line: by name where the user has named the voice, else "Speaker 1", "Speaker 2", …
import { create } from '@bufbuild/protobuf';
import { SpeakerSchema, SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';
import type { ClientLanguage } from '../core/translations';
import type { KnownVoice } from '../memory/voiceprints';
import { nameOfStranger } from '../minutes/people';
import { SoundUnreadable } from '../speech/sound';
import { farthestKnown, tellApart } from '../speech/tellApart';
import { voicesIn } from '../speech/voicesIn';
import type { Voice } from '../speech/voiceTraits';

export interface SpokenLine {
  segment: TranscriptSegment;
  voices: Voice[];
}

/** Writes the speakers into the lines, where they can be told. Only when all have spoken does it show who is who. */
export async function nameSpeakers(
  lines: readonly SpokenLine[],
  knownVoices: readonly KnownVoice[],
  language: ClientLanguage,
): Promise<void> {
  const { ofLines, speakers } = await tellApart(
    lines.map(({ voices }) => voices),
    knownVoices.map(({ samples }) => samples),
  );
  const people = speakers.map(({ known }, index) => {
    const speakerId = String(index + 1);
    const match = known && knownVoices[known.index];
    if (!match) return { speakerId, displayName: nameOfStranger(language, speakerId) };
    return {
      speakerId,
      displayName: match.displayName,
      subject: match.subject || SpeakerSubject.OTHER,
      voiceprint: {
        featureId: match.featureId,
        displayNameSnapshot: match.displayName,
        score: 1 - known.distance / farthestKnown / 2,
      },
    };
  });
  lines.forEach(({ segment }, index) => {
    const person = people[ofLines[index] ?? -1];
    if (person) segment.speaker = create(SpeakerSchema, person);
  });
}

/** Lines that were heard while the recording was made may have lost their voices since; its sound still has them. */
export async function findVoices(
  lines: readonly SpokenLine[],
  file: string,
  signal: AbortSignal,
): Promise<void> {
  const without = lines.filter(({ voices }) => voices.length === 0);
  if (without.length === 0) return;
  const places = without.map(({ segment: { startMs, durationMs = 0n } }) => ({
    startMs: Number(startMs),
    durationMs: Number(durationMs),
  }));
  try {
    const found = await voicesIn(file, places, signal);
    without.forEach((line, index) => (line.voices = found[index]!));
  } catch (error) {
    if (!(error instanceof SoundUnreadable)) throw error;
  }
}
