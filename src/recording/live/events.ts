// What the service hears and notes while people speak, and after the stop until the last line has come.
import { speakerSubjectName } from '../../api/convert/shared';
import { currentLanguage, i18n } from '../../core/language/i18n';
import type { Error as ServiceFailure, Speaker } from '../../schema/gen/common/v1/common_pb';
import type {
  RealtimeLiveSummary,
  RealtimeTranscribeResult,
  RealtimeTranscriptSegment,
} from '../../schema/gen/parlevo/v1/realtime_transcribe_pb';
import {
  appendSegmentMergingPunctuation,
  replaceSegments,
  scopedSegmentId,
  type TranscriptLine,
} from './lines';
import {
  applyLiveSummaryPatch,
  dropSegmentRefs,
  emptyLiveSummary,
  type LiveSummaryState,
} from './liveSummary';
import { toLiveSummaryPatch } from './liveSummaryPatch';

/** The words and the notes so far. */
export interface Heard {
  segments: readonly TranscriptLine[];
  /** The line that is still being spoken. */
  partialSegment: TranscriptLine | null;
  liveSummary: LiveSummaryState;
}

export const nothingHeard: Heard = { segments: [], partialSegment: null, liveSummary: emptyLiveSummary };

/** @param sessionId of the channel, for a result that doesn't name its own */
export function hearSpeech(heard: Heard, result: RealtimeTranscribeResult, sessionId: string): Heard {
  const { payload, sequence } = result;
  const scope = result.sessionId || sessionId;
  const { segments, liveSummary } = heard;
  switch (payload.case) {
    case 'partial': {
      const line = { id: `partial-${scope}-${sequence}`, ...spoken(payload.value), partial: true as const };
      return { ...heard, partialSegment: line.text ? line : null };
    }
    case 'segment': {
      const line = toLine(payload.value, scope, `final-${scope}-${sequence}-${segments.length}`);
      return {
        ...heard,
        segments: line.text ? appendSegmentMergingPunctuation(segments, line) : segments,
        partialSegment: null,
      };
    }
    case 'revision': {
      const replaced = payload.value.replaces.map((id) => scopedSegmentId(scope, id)).filter(Boolean);
      const lines = payload.value.segments
        .map((segment, index) => toLine(segment, scope, `revised-${scope}-${sequence}-${index}`))
        .filter(({ text }) => text);
      // A corrected line may keep its id, and then the notes that cite it are still right.
      const gone = replaced.filter((id) => !lines.some(({ segment_id }) => segment_id === id));
      return {
        ...heard,
        segments: replaceSegments(segments, replaced, lines),
        liveSummary: dropSegmentRefs(liveSummary, gone),
      };
    }
    case 'completed':
    case 'error':
      return { ...heard, partialSegment: null };
    default:
      return heard;
  }
}

export function hearLiveSummary(heard: Heard, event: RealtimeLiveSummary, sessionId: string): Heard {
  const patch = toLiveSummaryPatch(event, currentLanguage(), event.sessionId || sessionId);
  return patch ? { ...heard, liveSummary: applyLiveSummaryPatch(heard.liveSummary, patch) } : heard;
}

/** @param otherwise the line's id when the service gave none; no revision can replace such a line */
function toLine(segment: RealtimeTranscriptSegment, scope: string, otherwise: string): TranscriptLine {
  const id = scopedSegmentId(scope, segment.segmentId);
  return { id: id || otherwise, ...(id && { segment_id: id }), ...spoken(segment) };
}

function spoken({ text, speaker }: { text: string; speaker?: Speaker | undefined }) {
  const label = speakerLabel(speaker);
  return {
    text: text.trim(),
    ...(label && { speaker: label }),
    speaker_subject: speakerSubjectName(speaker),
  };
}

function speakerLabel(speaker: Speaker | undefined): string | undefined {
  if (speaker?.displayName) return speaker.displayName;
  return speaker?.speakerId ? i18n.t('recorder.speakerN', { id: speaker.speakerId }) : undefined;
}

/** The service has lost the session: the recording needs a new one. */
export function isNotResumable({ code }: ServiceFailure): boolean {
  return code === 'MOMENT_REALTIME_SESSION_NOT_RESUMABLE';
}

/** The first frame that the service still needs of a lost session, when it says so. */
export function expectedSequence({ metadata }: ServiceFailure): number | undefined {
  const sequence = Number(metadata.expected_sequence);
  return Number.isSafeInteger(sequence) && sequence > 0 ? sequence : undefined;
}
