// Runs in the tab of a test (api.spec.ts): what the client's pages do with the service.
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { useAuthStore } from '../../src/core/auth/authStore';
import { followStream, giveUpAfterQuickRetries } from '../../src/core/live/follow';
import { openApiWebSocket, wsSubprotocols } from '../../src/core/live/openApiWebSocket';
import {
  StreamMomentRequestSchema,
  StreamMomentResponseSchema,
} from '../../src/schema/gen/parlevo/v1/moment_stream_pb';

export { api } from '../../src/core/http/api';
export { uploadMomentAsset } from '../../src/recording/assets/uploadAsset';

export async function sessionRestored(): Promise<void> {
  const isRestored = () => !useAuthStore.getState().bootstrapping;
  // A subscriber hears only of later changes, so the state is looked at first: a session restored
  // before the call would otherwise leave the promise pending. The subscription stays, and its
  // further calls to resolve do nothing.
  await new Promise<void>((resolve) => {
    if (isRestored()) resolve();
    else useAuthStore.subscribe(() => isRestored() && resolve());
  });
}

/** What was heard of a run, in its order, until it ended. */
export async function followRun(momentId: number): Promise<{ sequence: number; event: string }[]> {
  const heard: { sequence: number; event: string }[] = [];
  // The list is returned only once followStream has settled; if that rejects, the caller gets the
  // error and not what was heard until then.
  await followStream({
    name: 'moment stream',
    open: () => openApiWebSocket(`/ws/moments/${momentId}/stream`, wsSubprotocols.momentStream),
    request: (afterSequence) =>
      toBinary(StreamMomentRequestSchema, create(StreamMomentRequestSchema, { afterSequence })),
    decode: (message) => fromBinary(StreamMomentResponseSchema, message),
    sequenceOf: ({ sequence }) => sequence,
    handle({ sequence, event }) {
      heard.push({ sequence: Number(sequence), event: event.case ?? '' });
      // The event was pushed before this decision, so the one that ends the run is the last in the
      // list and tells success from failure.
      return event.case === 'completed' || event.case === 'failed' ? true : undefined;
    },
    reconnect: giveUpAfterQuickRetries,
    signal: new AbortController().signal,
  });
  return heard;
}
