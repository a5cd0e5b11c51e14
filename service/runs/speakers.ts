// Who said which line: by name where the user has named the voice, else "Speaker 1", "Speaker 2", …
import { create } from '@bufbuild/protobuf';
import { SpeakerSchema, SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';
import type { ClientLanguage } from '../core/translations';
import type { KnownVoice, SpeakerVoice } from '../memory/voiceprints';
import { nameOfStranger } from '../minutes/people';
import { farthestKnown, tellApart } from '../speech/tellApart';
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
): Promise<SpeakerVoice[]> {
  const { ofLines, speakers } = await tellApart(
    lines.map(({ voices }) => voices),
    knownVoices.map(({ samples }) => samples),
  );
  const people = speakers.map(({ voice, known }, index) => {
    const speakerId = String(index + 1);
    const match = known && knownVoices[known.index];
    const speaker = match
      ? {
          speakerId,
          displayName: match.displayName,
          subject: match.subject || SpeakerSubject.OTHER,
          voiceprint: {
            featureId: match.featureId,
            displayNameSnapshot: match.displayName,
            score: 1 - known.distance / farthestKnown / 2,
          },
        }
      : { speakerId, displayName: nameOfStranger(language, speakerId) };
    return { speakerId, voice, speaker };
  });
  lines.forEach(({ segment }, index) => {
    const person = people[ofLines[index] ?? -1];
    if (person) segment.speaker = create(SpeakerSchema, person.speaker);
  });
  return people;
}
