// What a recorder is told. The responses are numbered and kept, so that one that lost its connection misses none; visitors of a
// conference that shows the recording hear the same.
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  StreamRealtimeTranscribeResponseSchema,
  type RealtimeTranscribeResultSchema,
} from '../../src/schema/gen/parlevo/v1/realtime_transcribe_pb';
import { RunStatus } from '../../src/schema/gen/summary/v1/run_pb';
import type { Conferences } from '../conferences/conferences';
import type { Failure } from '../core/errors';
import { translatedMessage } from '../core/translations';
import type { LiveSummaryUpdate } from '../minutes/liveSummary';
import type { Moments } from '../moments/moment';
import type { Service } from '../pieces';
import { segmentOf } from '../runs/hearing';
import type { RunStore } from '../runs/runs';
import type { Utterance } from '../speech/listener';
import type { LiveRecording } from './heardLive';
import type { LiveLine } from './timeline';

type ResponseEvent = MessageInitShape<typeof StreamRealtimeTranscribeResponseSchema>['event'];
type Payload = MessageInitShape<typeof RealtimeTranscribeResultSchema>['payload'];

interface Receiver {
  recording: LiveRecording;
  /** Where its responses are numbered. */
  topic: string;
}

export function createResponses(
  { database, events, routes }: Service,
  { moments, runs, conferences }: { moments: Moments; runs: RunStore; conferences: Conferences },
) {
  function publish(
    { topic }: Receiver,
    event: ResponseEvent | ((sequence: bigint) => ResponseEvent),
    options?: { passing: boolean },
  ): void {
    events.add(
      topic,
      StreamRealtimeTranscribeResponseSchema,
      (sequence) => ({ sequence, event: typeof event === 'function' ? event(sequence) : event }),
      options,
    );
  }

  function transcribe(receiver: Receiver, payload: Payload): void {
    const sessionId = receiver.recording.scope;
    publish(
      receiver,
      (sequence) => ({ case: 'transcribe', value: { sessionId, sequence, payload } }),
      // Each interim text replaces the one before.
      { passing: payload?.case === 'partial' },
    );
  }

  /** For a recorder whose session may not even have begun. */
  const errorFor = ({ userId, traceId }: Pick<LiveRecording, 'userId' | 'traceId'>, failure: Failure) =>
    translatedMessage(failure, traceId, routes.languagesOf(userId));

  const tell = {
    errorFor,
    momentCreated(receiver: Receiver): void {
      const momentId = BigInt(receiver.recording.momentId);
      publish(receiver, { case: 'momentCreated', value: { momentId } });
    },
    /**
     * The recorder takes the id from the first one; the second one tells it that the minutes are being made. One with a failure
     * says why there would be none as things stand, until the next one.
     */
    run(receiver: Receiver, failure?: Failure): void {
      const run = runs.find(moments.find(receiver.recording.momentId)?.summaryRunId ?? '')?.run;
      if (!run) return;
      const state = failure
        ? { status: RunStatus.FAILED, error: errorFor(receiver.recording, failure) }
        : { status: RunStatus.RUNNING };
      publish(receiver, { case: 'summaryRun', value: { ...run, ...state } });
    },
    /** What is being said; without a line, what was shown of it goes away. */
    openLine: database.transaction((receiver: Receiver, line?: Utterance): void => {
      const value = line && { text: line.text, confidence: line.confidence };
      transcribe(receiver, { case: 'partial', value: { ...value, ...(line && timesOf(line)) } });
      conferences.relay(receiver.recording.momentId, { case: 'asrPartial', value: { ...value } });
    }),
    line(receiver: Receiver, line: LiveLine): void {
      const { segmentId, text, confidence } = line;
      transcribe(receiver, { case: 'segment', value: { segmentId, text, confidence, ...timesOf(line) } });
      const { startMs, durationMs } = segmentOf(line);
      const value = { segmentId, text, confidence, startMs, durationMs };
      conferences.relay(receiver.recording.momentId, { case: 'asrFinal', value });
    },
    notes(receiver: Receiver, update: LiveSummaryUpdate | undefined): void {
      if (!update) return;
      const { revision, final, blocks } = update;
      const summary = { revision, final, change: { case: 'blocks', value: blocks } } as const;
      const { momentId, scope: sessionId } = receiver.recording;
      publish(receiver, { case: 'liveSummary', value: { ...summary, sessionId } });
      conferences.relay(momentId, { case: 'liveSummary', value: summary });
    },
    /** Nothing more will be heard live; the words come from the stored sound. */
    failure(receiver: Receiver, failure: Failure): void {
      tell.run(receiver);
      transcribe(receiver, { case: 'error', value: errorFor(receiver.recording, failure) });
    },
    completed: database.transaction((receiver: Receiver): void => {
      transcribe(receiver, { case: 'completed', value: {} });
      tell.run(receiver);
      conferences.relay(receiver.recording.momentId, { case: 'sessionCompleted', value: {} });
    }),
  };
  return tell;
}

function timesOf({ startMs, durationMs }: Utterance) {
  return { startMs: BigInt(Math.round(startMs)), endMs: BigInt(Math.round(startMs + durationMs)) };
}
