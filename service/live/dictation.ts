// Dictation into a text field: words while the user speaks, and what users made of them.
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  DictationScene,
  StreamDictationRequestSchema,
  StreamDictationResponseSchema,
} from '../../src/schema/gen/dictation/v1/dictation_pb';
import {
  DictationCapabilitiesSchema,
  GetDictationCapabilitiesRequestSchema,
  SubmitDictationFeedbackRequestSchema,
  SubmitDictationFeedbackResponseSchema,
} from '../../src/schema/gen/parlevo/v1/dictation_pb';
import { Failure } from '../core/errors';
import { languageNames, translatedMessage } from '../core/translations';
import type { Service } from '../pieces';
import { listen, type Listener, type Utterance } from '../speech/listener';
import { bytesPerSecond, pcmReader } from '../speech/pcm';
import type { Recogniser } from '../speech/recogniser';
import { refined } from '../speech/refined';
import { isSteady, understoodLines } from '../speech/understood';

/**
 * Sent to clients with the installed languages added. The channel below also reads maxDurationMs,
 * to decide how much sound it still hears.
 */
const capabilities = {
  supportedScenes: [DictationScene.NOTE, DictationScene.QUERY],
  supportedEncodings: ['pcm_s16le'],
  maxDurationMs: 60_000,
  /** Two seconds at 16 kHz: small enough to be heard at once. */
  maxAudioFrameBytes: 64_000,
  refineAvailable: true,
};

/** Whoever dictates pauses to think in the middle of a sentence. */
const thinkingMs = 800;

/**
 * Adds two routes and the dictation channel. What the channel knows of a dictation lives in the
 * closure of its connection and is never reset, so lines and heardBytes belong to one dictation
 * per connection.
 */
export function addDictation({ database, routes, sockets }: Service, recogniser: Recogniser): void {
  database.tables('dictation', [
    `CREATE TABLE dictation_feedback (
       id INTEGER PRIMARY KEY,
       user_id INTEGER NOT NULL REFERENCES users (id),
       session_id TEXT NOT NULL,
       scene INTEGER NOT NULL,
       reverted_to_raw INTEGER NOT NULL,
       edit_distance INTEGER NOT NULL,
       first_partial_ms INTEGER NOT NULL,
       raw_final_ms INTEGER NOT NULL,
       first_refine_token_ms INTEGER NOT NULL,
       e2e_ms INTEGER NOT NULL,
       created_at INTEGER NOT NULL
     ) STRICT`,
  ]);
  const keep = database.prepare(
    `INSERT INTO dictation_feedback (user_id, session_id, scene, reverted_to_raw, edit_distance, first_partial_ms,
       raw_final_ms, first_refine_token_ms, e2e_ms, created_at)
     VALUES (@userId, @sessionId, @scene, @reverted, @editDistance, @firstPartialMs, @rawFinalMs,
       @firstRefineTokenMs, @e2eMs, @now)`,
  );

  routes.route(
    'GET /dictation/capabilities',
    { request: GetDictationCapabilitiesRequestSchema, response: DictationCapabilitiesSchema },
    // Without a scene, clients show no dictation button, instead of one that fails.
    () => {
      const spokenLanguages = recogniser.languages();
      return spokenLanguages.length > 0 ? { ...capabilities, spokenLanguages } : {};
    },
  );

  routes.route(
    'POST /dictation/feedback',
    { request: SubmitDictationFeedbackRequestSchema, response: SubmitDictationFeedbackResponseSchema },
    ({ request: { sessionId, scene, revertedToRaw, editDistance, metrics }, caller: { userId } }) => {
      // Every column is NOT NULL, so times that a client leaves out are stored as 0. A 0 can
      // therefore also mean that nothing was measured.
      keep.run({
        userId,
        sessionId,
        scene,
        reverted: revertedToRaw ? 1 : 0,
        editDistance,
        firstPartialMs: metrics?.firstPartialMs ?? 0,
        rawFinalMs: metrics?.rawFinalMs ?? 0,
        firstRefineTokenMs: metrics?.firstRefineTokenMs ?? 0,
        e2eMs: metrics?.e2eMs ?? 0,
        now: Date.now(),
      });
      return {};
    },
  );

  sockets.add(
    '/ws/dictation',
    {
      subprotocol: 'parlevo.v1.dictation',
      receives: StreamDictationRequestSchema,
      sends: StreamDictationResponseSchema,
    },
    ({ caller, traceId, send }) => {
      // Counted up before sending, so the first event of a connection has number 1. All events go
      // through tell, which keeps the numbers without gaps.
      let sequence = 0n;
      const tell = (event: MessageInitShape<typeof StreamDictationResponseSchema>['event']) =>
        send({ sequence: ++sequence, event });
      const lines: Utterance[] = [];
      let listener: Listener | undefined;
      // Samples have two bytes, so half the bytes per second is the sample rate. It holds until
      // the start frame names the client's own rate.
      let toPcm = pcmReader(bytesPerSecond / 2);
      let heardBytes = 0;

      const textOf = (some: readonly Utterance[]) => some.map(({ text }) => text).join(' ');

      // A Failure reaches the user as it is, in a language of theirs. Anything else is logged with
      // its trace and replaced by a general failure, so that no inner details get out.
      function fail(error: unknown): void {
        if (!(error instanceof Failure)) console.error(`Dictation failed, trace ${traceId}:`, error);
        const failure = error instanceof Failure ? error : recognitionFailed();
        const language = routes.languagesOf(caller.userId);
        tell({ case: 'failed', value: translatedMessage(failure, traceId, language) });
      }

      async function finish(): Promise<void> {
        // Has to come before the text is put together: ending the listener brings the last line
        // through heard. It is also where a failed recogniser shows, since errors of single writes
        // are dropped.
        await listener?.end();
        const rawText = textOf(understoodLines(lines));
        if (!rawText) throw notUnderstood(recogniser.languages());
        // heardBytes counts the sound after conversion, so the client's sample rate doesn't matter
        // here. At 32,000 bytes per second, 48,000 bytes make 1500 ms.
        const audioDurationMs = Math.round((heardBytes / bytesPerSecond) * 1000);
        tell({ case: 'rawFinal', value: { text: rawText } });
        const refinedText = refined(rawText);
        // Without refined text there is no delta, but completed still follows, since clients wait
        // for it as the end.
        if (refinedText) tell({ case: 'refineDelta', value: { textDelta: refinedText } });
        tell({ case: 'completed', value: { rawText, refinedText, audioDurationMs } });
      }

      return {
        received({ frame }) {
          if (frame.case === 'start') {
            toPcm = pcmReader(frame.value.sampleRate);
            listener = listen(recogniser, {
              heard(line) {
                // The line is added first, so that the partial includes it. Each partial carries
                // the whole text so far and replaces the one before.
                lines.push(line);
                tell({ case: 'partial', value: { text: textOf(understoodLines(lines)) } });
              },
              hearing(openLine) {
                const before = understoodLines(lines);
                // The first words are held back until they are steady. Once an understood line
                // stands before them, open words are shown at once, even if they may still change.
                if (before.length === 0 && !isSteady(openLine)) return;
                tell({ case: 'partial', value: { text: textOf([...before, openLine]) } });
              },
              pauseMs: thinkingMs,
            });
          }
          // The limit is checked before the frame is added, so the last one may reach a little
          // past 60 seconds. Later frames are dropped without an error, and stop still gives the
          // text of what was heard.
          if (frame.case === 'audio' && heardBytes < (capabilities.maxDurationMs / 1000) * bytesPerSecond) {
            const pcm = toPcm(frame.value);
            heardBytes += pcm.length;
            // A failure shows at the end.
            listener?.write(pcm).catch(() => {});
          }
          // Not awaited: the handler returns at once, and whatever finish throws becomes a failed
          // event.
          if (frame.case === 'stop') void finish().catch(fail);
          // Ends the listener without finish, so neither a text nor a failure is sent.
          if (frame.case === 'cancel') listener?.stop();
        },
        // Also runs after a normal end, or when no start ever came; then there is no listener to
        // stop.
        closed: () => listener?.stop(),
      };
    },
  );
}

function recognitionFailed(): Failure {
  return new Failure(
    'unavailable',
    'DICTATION_FAILED',
    'Your words could not be recognized. Please try again.',
  );
}

/** @param languages the codes of those that are installed */
function notUnderstood(languages: readonly string[]): Failure {
  return new Failure(
    'invalid',
    'DICTATION_NOT_UNDERSTOOD',
    `No words were recognized. Dictation understands ${languageNames(languages)}.`,
    { spoken_languages: languages.join() },
  );
}
