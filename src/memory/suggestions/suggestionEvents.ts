// Hears of every change to the user's suggestions while the app is open.
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { api } from '../../core/http/api';
import { followStream, keepRetrying, StreamDisconnected } from '../../core/live/follow';
import { openApiWebSocket, wsSubprotocols } from '../../core/live/openApiWebSocket';
import {
  StreamSuggestionEventsRequestSchema,
  SuggestionEventSchema,
  type SuggestionEvent,
} from '../../schema/gen/parlevo/v1/suggestion_pb';

const name = 'suggestion event stream';

/** Begins with the changes from now on. Ends by the signal, or with a failure that no retry helps against. */
export async function followSuggestionEvents(
  signal: AbortSignal,
  onEvent: (event: SuggestionEvent) => Promise<void>,
): Promise<void> {
  let start: bigint | undefined;
  await followStream<SuggestionEvent, never>({
    name,
    async open() {
      start ??= await api.getSuggestionEventCursor();
      return openApiWebSocket('/ws/suggestions/events', wsSubprotocols.suggestionEvents);
    },
    request(handledUpTo) {
      const afterSequence = handledUpTo > start! ? handledUpTo : start!;
      return toBinary(
        StreamSuggestionEventsRequestSchema,
        create(StreamSuggestionEventsRequestSchema, { afterSequence }),
      );
    },
    decode: (message) => fromBinary(SuggestionEventSchema, message),
    sequenceOf: ({ sequence }) => sequence,
    async handle(event) {
      try {
        await onEvent(event);
        return undefined;
      } catch (failure) {
        // What the event announced could not be read: it comes again with the next connection.
        throw Object.assign(new StreamDisconnected(name), { cause: failure });
      }
    },
    skipRepeated: true,
    reconnect: keepRetrying,
    signal,
  });
}
