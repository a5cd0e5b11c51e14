// Follows the making of a moment's minutes: how far it is, the minutes as they grow, and how it ends.
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { toMomentDetailBase } from '../../api/convert/moment';
import { toMomentProgressView, toProcessingErrorRecord } from '../../api/convert/shared';
import type { MomentProgressView, ProcessingErrorRecord } from '../../api/records/shared';
import { followStream, giveUpAfterQuickRetries, StreamDisconnected } from '../../core/live/follow';
import { openApiWebSocket, wsSubprotocols } from '../../core/live/openApiWebSocket';
import { currentLanguage, i18n } from '../../core/language/i18n';
import {
  StreamMomentRequestSchema,
  StreamMomentResponseSchema,
  type StreamMomentResponse,
} from '../../schema/gen/parlevo/v1/moment_stream_pb';
import type { LiveSummaryPatch } from '../live/liveSummary';
import { toLiveSummaryPatch } from '../live/liveSummaryPatch';

/** Hours of sound take their time, but the service tells of it; after so long without a word it is given up. */
export const longestSilenceMs = 5 * 60_000;

/**
 * Aborting `signal` ends the following from outside. `onSummary` isn't called for an event that
 * yields no patch.
 */
export interface SummaryFollower {
  signal: AbortSignal;
  onProgress(view: MomentProgressView): void;
  onSummary(patch: LiveSummaryPatch): void;
}

type StreamEnd =
  | { status: 'completed'; detail: ReturnType<typeof toMomentDetailBase> }
  | { status: 'failed'; error: ProcessingErrorRecord };

/**
 * Resolves with how the making ended, and a failure reported by the service is such an end, too.
 * It throws when the following itself breaks off: by the caller's signal, by too long a silence or
 * by a lost connection.
 */
export async function followMomentStream(momentId: number, follower: SummaryFollower): Promise<StreamEnd> {
  // Two things can end the stream, the caller and the silence, but `followStream` takes one
  // signal. Both abort this one, each with its own reason.
  const limit = new AbortController();
  const stop = () => limit.abort(follower.signal.reason);
  // A signal that is already aborted fires no event any more, so the listener below alone would
  // miss it.
  if (follower.signal.aborted) stop();
  follower.signal.addEventListener('abort', stop, { once: true });
  const giveUp = () => limit.abort(new Error(i18n.t('errors.summaryTimeout')));
  let timer = setTimeout(giveUp, longestSilenceMs);
  const id = BigInt(momentId);
  try {
    return await followStream<StreamMomentResponse, StreamEnd>({
      name: 'moment stream',
      open: () => openApiWebSocket(`/ws/moments/${momentId}/stream`, wsSubprotocols.momentStream),
      // `afterSequence` tells the service which message was the last to arrive, so that a new
      // connection can go on from there.
      request: (afterSequence) =>
        toBinary(StreamMomentRequestSchema, create(StreamMomentRequestSchema, { id, afterSequence })),
      decode: (message) => fromBinary(StreamMomentResponseSchema, message),
      sequenceOf: ({ sequence }) => sequence,
      handle(response) {
        // Every message starts the five minutes anew. One that comes in the fourth minute moves
        // the end to the ninth, so a long run isn't given up while the service still speaks.
        clearTimeout(timer);
        timer = setTimeout(giveUp, longestSilenceMs);
        return handle(response, follower);
      },
      reconnect: giveUpAfterQuickRetries,
      signal: limit.signal,
    });
  } catch (failure) {
    if (failure instanceof StreamDisconnected)
      throw new Error(i18n.t('errors.progressDisconnected'), { cause: failure });
    throw failure;
  } finally {
    // However it ends, the timer and the listener go; the caller's signal may live on much longer
    // than this stream.
    clearTimeout(timer);
    follower.signal.removeEventListener('abort', stop);
  }
}

/**
 * A returned end finishes the stream, `undefined` keeps it open for the next message.
 */
function handle({ event }: StreamMomentResponse, follower: SummaryFollower): StreamEnd | undefined {
  switch (event.case) {
    case 'progress':
      follower.onProgress(toMomentProgressView(event.value));
      return undefined;
    case 'progressiveSummary': {
      const patch = toLiveSummaryPatch(event.value, currentLanguage());
      if (patch) follower.onSummary(patch);
      return undefined;
    }
    case 'completed':
      return { status: 'completed', detail: toMomentDetailBase(event.value.detail) };
    case 'failed': {
      // A failure without details still needs a text for the user; it then counts as not
      // retryable.
      const error = toProcessingErrorRecord(event.value.error);
      return {
        status: 'failed',
        error: error ?? { message: i18n.t('errors.summaryFailed'), retryable: false },
      };
    }
    // Events of a kind that this client doesn't know are passed over; they have restarted the
    // timer all the same.
    default:
      return undefined;
  }
}
