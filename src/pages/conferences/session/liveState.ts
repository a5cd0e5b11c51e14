// The words and the notes of a session that is being given, event by event.
import { speakerSubjectName } from '../../../api/convert/shared';
import {
  appendSegmentMergingPunctuation,
  replaceSegments,
  type TranscriptLine,
} from '../../../recording/live/lines';
import {
  applyLiveSummaryPatch,
  dropSegmentRefs,
  emptyLiveSummary,
  type LiveSummaryState,
} from '../../../recording/live/liveSummary';
import { toLiveSummaryPatch } from '../../../recording/live/liveSummaryPatch';
import type { RealtimeAsrPayload, RealtimeEvent } from '../../../schema/gen/summary/v1/realtime_pb';

export interface ConferenceLiveState {
  segments: readonly TranscriptLine[];
  /** The line that is still being spoken. */
  partial: TranscriptLine | null;
  summary: LiveSummaryState;
}

export const nothingSaid: ConferenceLiveState = { segments: [], partial: null, summary: emptyLiveSummary };

/** The very same state when the event changes nothing. */
export function applyConferenceLiveEvent(
  state: ConferenceLiveState,
  { event, sequence }: RealtimeEvent,
  language: string,
): ConferenceLiveState {
  switch (event.case) {
    case 'asrPartial': {
      const line = toLine(event.value, `${sequence}`);
      // An empty one takes back what was shown of a line that nobody could understand.
      return { ...state, partial: line.text ? { ...line, id: `partial-${line.id}`, partial: true } : null };
    }
    case 'asrFinal': {
      const line = toLine(event.value, `final-${sequence}`);
      const segments = line.text ? appendSegmentMergingPunctuation(state.segments, line) : state.segments;
      return { ...state, segments, partial: null };
    }
    case 'asrRevision': {
      const { replaces } = event.value;
      const lines = event.value.segments.map((segment, place) =>
        toLine(segment, `revision-${sequence}-${place}`),
      );
      const segments = replaceSegments(state.segments, replaces, lines);
      if (segments === state.segments) return state;
      // A corrected line may keep its id, and then the notes that cite it are still right.
      const gone = replaces.filter((id) => !lines.some(({ segment_id }) => segment_id === id));
      return { ...state, segments, summary: dropSegmentRefs(state.summary, gone) };
    }
    case 'liveSummary': {
      const patch = toLiveSummaryPatch(event.value, language);
      const summary = patch ? applyLiveSummaryPatch(state.summary, patch) : state.summary;
      return summary === state.summary ? state : { ...state, summary };
    }
    default:
      return state;
  }
}

/** @param otherwise the line's id when the service gave none */
function toLine({ segmentId, text, speaker }: RealtimeAsrPayload, otherwise: string): TranscriptLine {
  const name = speaker?.displayName || speaker?.speakerId;
  return {
    id: segmentId || otherwise,
    text: text.trim(),
    ...(name && { speaker: name }),
    speaker_subject: speakerSubjectName(speaker),
    ...(segmentId && { segment_id: segmentId }),
  };
}
