// Somebody speaks, and a phone call takes the microphone for a while. What is said afterwards is found in the recording.
import { openSound } from '../service/speech/sound';
import { expect, killPage, test } from './support/recorder';

declare global {
  interface Window {
    isCalling?: boolean;
    MediaStreamTrackGenerator: new (kind: { kind: 'audio' }) => MediaStreamTrack & {
      writable: WritableStream<AudioData>;
    };
    MediaStreamTrackProcessor: new (of: { track: MediaStreamTrack }) => {
      readable: ReadableStream<AudioData>;
    };
  }
}

const samplesPerMs = 16;

test('after a phone call, lines lead to their words, even when the page dies', async ({
  page,
  context,
  service,
  recorder,
}) => {
  test.slow();
  await page.addInitScript(letCallsTakeMicrophone);
  await page.goto('/');
  // A headset takes a while to wake up.
  await page.evaluate(() => (window.isCalling = true));
  await recorder.record(4);
  await page.evaluate(() => (window.isCalling = false));
  await recorder.speakUntil(11);
  await page.evaluate(() => (window.isCalling = true));
  await recorder.speakUntil(23);
  await page.evaluate(() => (window.isCalling = false));
  await recorder.speakUntil(32);
  await (await killPage(page, context)).goto('/');
  const { id } = await recorder.expectOne(12);
  await expect.poll(async () => (await recorder.recordings())[0]!.status).toBe('MOMENT_STATUS_DONE');

  const { moments, runs } = service.areas;
  const callEndsAt = await endOfPause(service.objects.fileOf(moments.recordingOf(id)!.objectKey));
  const lines = runs.transcripts.whole(id)!.segments.map(({ startMs }) => Number(startMs));
  // The call may have cut the first words in two, which then are no line. It lasted 12 s.
  expect(Math.min(...lines.map((line) => Math.abs(line - callEndsAt)))).toBeLessThan(4000);
});

/** Nothing comes from it meanwhile, not even silence. */
function letCallsTakeMicrophone(): void {
  const { mediaDevices } = navigator;
  const open = mediaDevices?.getUserMedia.bind(mediaDevices);
  if (open)
    mediaDevices.getUserMedia = async (constraints) => {
      const [track] = (await open(constraints)).getAudioTracks();
      const microphone = new window.MediaStreamTrackGenerator({ kind: 'audio' });
      const calls = new TransformStream<AudioData, AudioData>({
        transform: (sound, heard) => (window.isCalling ? sound.close() : heard.enqueue(sound)),
      });
      const { readable } = new window.MediaStreamTrackProcessor({ track: track! });
      void readable.pipeThrough(calls).pipeTo(microphone.writable);
      return new MediaStream([microphone]);
    };
}

/** When somebody speaks again after the call. */
async function endOfPause(file: string): Promise<number> {
  const leastPauseMs = 5000;
  let samples = 0;
  let lastLoud = Infinity;
  for await (const block of (await openSound(file)).blocks)
    for (const value of block) {
      samples += 1;
      if (Math.abs(value) < 2000) continue;
      if (samples - lastLoud > leastPauseMs * samplesPerMs) return samples / samplesPerMs;
      lastLoud = samples;
    }
  throw new Error('Nobody pauses in this recording');
}
