// The speakers of conference sessions: who they are, how they are drawn, and who of them is heard in a transcript.
import type {
  ConferenceSessionDetailRecord,
  ConferenceSessionRecord,
  ConferenceSpeakerRecord,
} from '../../api/records/conference';
import type { TranscriptSegmentRecord } from '../../api/records/transcript';

/** In order of appearance. Without an id nobody knows whether two speakers of one name are the same, so both stay. */
export function uniqueSpeakers(sessions: ConferenceSessionRecord[]): ConferenceSpeakerRecord[] {
  const known = new Set<string>();
  return sessions
    .flatMap((session) => session.speakers)
    .filter(({ speaker_id: id }) => {
      if (!id) return true;
      const isNew = !known.has(id);
      known.add(id);
      return isNew;
    });
}

const eastAsianLetter = /[\u3400-\u9fff\u3040-\u30ff\uac00-\ud7af]/;

/** At most two characters: the given name of an East Asian name, else the first letters of the first two words. */
export function speakerInitials(name: string): string {
  if (eastAsianLetter.test(name)) return Array.from(name.replace(/\s/g, '')).slice(-2).join('');
  const words = name.split(/\s+/).filter(Boolean);
  return words
    .slice(0, 2)
    .map((word) => Array.from(word)[0]!.toUpperCase())
    .join('');
}

/** The first match decides: a "Product Designer" is of the product, a "Head of Research" of research. */
const roleCategories = {
  host: /主持|\bhosts?\b|moderator|emcee/i,
  product: /产品|product/i,
  design: /设计|design/i,
  knowledge: /知识|knowledge/i,
  solution: /解决方案|solutions?\b/i,
  academia: /教授|讲席|院士|professor|faculty|lecturer|\bdean\b/i,
  research: /科学家|研究|scientist|scientific|research/i,
  technology: /技术|架构|technolog|architect|engineer|\bcto\b/i,
  organization: /组织|organi[sz]ation/i,
  leadership: /创始|管理|负责人|founder|\bceo\b|chief|head of|\bvp\b|president|director/i,
};

export type SpeakerRoleCategory = keyof typeof roleCategories | 'default';

export function speakerRoleCategory(jobTitle?: string): SpeakerRoleCategory {
  const categories = Object.keys(roleCategories) as (keyof typeof roleCategories)[];
  return categories.find((category) => roleCategories[category].test(jobTitle ?? '')) ?? 'default';
}

export interface SpeakerLabel {
  text: string;
  /** The service guessed the speaker from the voice, and is not sure; `hint` says so. */
  tentative?: true;
  hint?: string;
}

/** A voiceprint match below this confidence may well be someone else. */
const sureConfidence = 0.75;

/** Who speaks in a segment of a session's transcript: the listed speaker, else the name that the transcript has. */
export function sessionSpeakerLabel(
  segment: Pick<TranscriptSegmentRecord, 'speaker_id' | 'speaker_display_name'>,
  detail: ConferenceSessionDetailRecord | undefined,
  hint: string,
): SpeakerLabel | undefined {
  const binding =
    segment.speaker_id &&
    detail?.speaker_bindings.find(({ transcript_speaker_id: id }) => id === segment.speaker_id);
  const speaker = binding && detail?.session.speakers.find(({ speaker_id: id }) => id === binding.speaker_id);
  if (!speaker) return segment.speaker_display_name ? { text: segment.speaker_display_name } : undefined;

  const text = [speaker.name, speaker.affiliation].filter(Boolean).join(' · ');
  if (!text) return undefined;
  const isGuess = binding.origin === 'voiceprint' && (binding.confidence ?? 0) < sureConfidence;
  return isGuess ? { text, tentative: true, hint } : { text };
}
