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
import { translatedMessage } from '../core/translations';
import type { Service } from '../pieces';
import { listenLive } from '../speech/liveLines';
import { bytesPerSecond, pcmReader } from '../speech/pcm';
import type { Listener, Recogniser, Utterance } from '../speech/recogniser';
import { sentencesOf } from '../speech/refined';
import { isUnderstoodAlone } from '../speech/understood';

const capabilities = {
  supportedScenes: [DictationScene.NOTE, DictationScene.QUERY],
  supportedEncodings: ['pcm_s16le'],
  maxDurationMs: 60_000,
  /** Two seconds at 16 kHz: small enough to be heard at once. */
  maxAudioFrameBytes: 64_000,
  refineAvailable: true,
};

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
    () => (recogniser.isAvailable() ? capabilities : {}),
  );

  routes.route(
    'POST /dictation/feedback',
    { request: SubmitDictationFeedbackRequestSchema, response: SubmitDictationFeedbackResponseSchema },
    ({ request: { sessionId, scene, revertedToRaw, editDistance, metrics }, caller: { userId } }) => {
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
      let sequence = 0n;
      const tell = (event: MessageInitShape<typeof StreamDictationResponseSchema>['event']) =>
        send({ sequence: ++sequence, event });
      const lines: Utterance[] = [];
      let listener: Listener | undefined;
      let toPcm = pcmReader(bytesPerSecond / 2);
      let heardBytes = 0;

      const textWith = (openLine: Utterance[]) =>
        [...lines, ...openLine]
          .filter(isUnderstoodAlone)
          .map(({ text }) => text)
          .join(' ');

      /** Sentence by sentence. Answers them all. */
      function refine(): string {
        const pieces = sentencesOf(lines.filter(isUnderstoodAlone)).map((sentence, index) =>
          index === 0 ? sentence : ` ${sentence}`,
        );
        for (const textDelta of pieces) tell({ case: 'refineDelta', value: { textDelta } });
        return pieces.join('');
      }

      function fail(error: unknown): void {
        if (!(error instanceof Failure)) console.error(`Dictation failed, trace ${traceId}:`, error);
        const failure = error instanceof Failure ? error : recognitionFailed();
        const language = routes.languagesOf(caller.userId);
        tell({ case: 'failed', value: translatedMessage(failure, traceId, language) });
      }

      async function finish(): Promise<void> {
        await listener?.end();
        const rawText = textWith([]);
        if (!rawText) throw notUnderstood();
        const audioDurationMs = Math.round((heardBytes / bytesPerSecond) * 1000);
        tell({ case: 'rawFinal', value: { text: rawText } });
        tell({ case: 'completed', value: { rawText, refinedText: refine(), audioDurationMs } });
      }

      return {
        received({ frame }) {
          if (frame.case === 'start') {
            toPcm = pcmReader(frame.value.sampleRate);
            listener = listenLive(
              recogniser,
              (line) => {
                lines.push(line);
                tell({ case: 'partial', value: { text: textWith([]) } });
              },
              (openLine) => tell({ case: 'partial', value: { text: textWith([openLine]) } }),
            );
          }
          if (frame.case === 'audio' && heardBytes < (capabilities.maxDurationMs / 1000) * bytesPerSecond) {
            const pcm = toPcm(frame.value);
            heardBytes += pcm.length;
            // A failure shows at the end.
            listener?.write(pcm).catch(() => {});
          }
          if (frame.case === 'stop') void finish().catch(fail);
          if (frame.case === 'cancel') listener?.stop();
        },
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

function notUnderstood(): Failure {
  return new Failure(
    'invalid',
    'DICTATION_NOT_UNDERSTOOD',
    'No words were recognized. Dictation understands English.',
  );
}
