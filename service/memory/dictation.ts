// Dictation into a text field: what works here, and what users made of it.
import { DictationScene } from '../../src/schema/gen/dictation/v1/dictation_pb';
import {
  DictationCapabilitiesSchema,
  GetDictationCapabilitiesRequestSchema,
  SubmitDictationFeedbackRequestSchema,
  SubmitDictationFeedbackResponseSchema,
} from '../../src/schema/gen/parlevo/v1/dictation_pb';
import type { Service } from '../pieces';

/**
 * A pcm_s16le sample takes two bytes, so for one channel the frame limit comes to 16,000 × 2 × 2 =
 * 64,000 bytes. Whoever changes the encoding has to work it out again.
 */
const capabilities = {
  supportedScenes: [DictationScene.NOTE, DictationScene.QUERY],
  supportedEncodings: ['pcm_s16le'],
  maxDurationMs: 60_000,
  /** Two seconds at 16 kHz: small enough to be heard at once. */
  maxAudioFrameBytes: 64_000,
};

export function addDictation({ database, routes, sockets }: Service): void {
  // The table has to exist before the INSERT below is prepared, since SQLite checks table and
  // column names at that point. STRICT makes it refuse values that don't fit a column's type.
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
  // The names after @ are the keys of the object given to keep.run; rename them in both places.
  const keep = database.prepare(
    `INSERT INTO dictation_feedback (user_id, session_id, scene, reverted_to_raw, edit_distance, first_partial_ms,
       raw_final_ms, first_refine_token_ms, e2e_ms, created_at)
     VALUES (@userId, @sessionId, @scene, @reverted, @editDistance, @firstPartialMs, @rawFinalMs,
       @firstRefineTokenMs, @e2eMs, @now)`,
  );

  // The socket list is read at each request, so a channel that is added after this function has
  // run still counts.
  routes.route(
    'GET /dictation/capabilities',
    { request: GetDictationCapabilitiesRequestSchema, response: DictationCapabilitiesSchema },
    // Without a scene, clients show no dictation button, instead of one that fails.
    () => (sockets.list.includes('/ws/dictation') ? capabilities : {}),
  );

  routes.route(
    'POST /dictation/feedback',
    { request: SubmitDictationFeedbackRequestSchema, response: SubmitDictationFeedbackResponseSchema },
    ({ request: { sessionId, scene, revertedToRaw, editDistance, metrics }, caller: { userId } }) => {
      // The user comes from the caller, not from the request's body. Times that weren't sent are
      // stored as 0 because the columns are NOT NULL, so in the table a missing time looks like a
      // measured zero.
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
}
