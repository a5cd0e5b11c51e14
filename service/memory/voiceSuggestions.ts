// Speakers of a recording whose voice the user may want to name.
import { create } from '@bufbuild/protobuf';
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import { MemorySource, SpeakerSubject, type Speaker } from '../../src/schema/gen/common/v1/common_pb';
import {
  SuggestionCandidateSchema,
  SuggestionKind,
  SuggestionProducer,
  type SuggestionCandidate,
} from '../../src/schema/gen/suggestion/v1/payload_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';
import { isRealName } from '../minutes/people';
import { clip } from '../minutes/wording';
import { nameKey } from './names';

/** Less is too little to tell a voice by. */
const leastSpeakingMs = 10_000;
const sampleLength = 120;
const score = 30;

export function voiceSuggestionsFrom(
  segments: readonly TranscriptSegment[],
  { momentId, startedAt }: { momentId: string; startedAt: Date },
): SuggestionCandidate[] {
  const voices = new Map<string, { speaker: Speaker; speakingMs: number; texts: string[] }>();
  for (const { speaker, durationMs = 0n, text } of segments) {
    // Recognised already, or nobody in particular.
    if (!speaker?.speakerId || speaker.voiceprint) continue;
    const voice = voices.get(speaker.speakerId) ?? { speaker, speakingMs: 0, texts: [] };
    voice.speakingMs += Number(durationMs);
    voice.texts.push(text);
    voices.set(speaker.speakerId, voice);
  }
  const when = timestampFromDate(startedAt);
  // The last to be proposed stands first in the lists.
  return [...voices.values()]
    .filter(({ speakingMs }) => speakingMs >= leastSpeakingMs)
    .sort((one, other) => one.speakingMs - other.speakingMs)
    .map(({ speaker: { speakerId, displayName, subject }, speakingMs, texts }) => {
      const name = isRealName(displayName) ? displayName : '';
      const longest = texts.reduce((one, other) => (other.length > one.length ? other : one));
      return create(SuggestionCandidateSchema, {
        kind: SuggestionKind.VOICEPRINT,
        producer: SuggestionProducer.SUMMARY,
        dedupeKey: name ? `voiceprint:${nameKey(name)}` : `voiceprint:${momentId}:${speakerId}`,
        score,
        mentionCount: texts.length,
        evidence: [
          {
            source: MemorySource.PARLEVO_MOMENT,
            externalId: momentId,
            occurredAt: when,
            quote: clip(longest, sampleLength),
          },
        ],
        occurredAt: when,
        payload: {
          case: 'voiceprint',
          value: {
            suggestedDisplayName: name,
            speakerSubject: subject || SpeakerSubject.OTHER,
            occurrences: [
              {
                momentId: BigInt(momentId),
                speakerId,
                speakingMs: BigInt(speakingMs),
                segmentCount: texts.length,
                sampleText: clip(longest, sampleLength),
                occurredAt: when,
              },
            ],
          },
        },
      });
    });
}
