/*
 * Runs a recording whose recorder gives no regular parts, and checks that a `beforeunload` event
 * alone gets sound into the database.
 */
import { expect, test, vi } from 'vitest';
import { getParts } from './database';
import { startSegmentedRecording } from './session';

test('what was just said is stored before the page is left', async () => {
  const start = MediaRecorder.prototype.start;
  // As if the next part were far off.
  vi.spyOn(MediaRecorder.prototype, 'start').mockImplementation(function (this: MediaRecorder) {
    // Without a time slice the recorder keeps its sound until it is asked for data or stopped.
    start.call(this);
  });
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  const details = { ownerId: 1, filename: 'recording.webm', mimeType: 'audio/webm' };
  const recording = await startSegmentedRecording({ stream, ...details });
  // Storing goes on after the event, so each poll sends it again and counts anew.
  const storedParts = async () => {
    dispatchEvent(new Event('beforeunload'));
    return (await getParts(recording.localId)).length;
  };
  await expect.poll(storedParts).toBeGreaterThan(0);
  recording.abort();
});
