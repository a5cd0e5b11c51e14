/*
 * Dictates over a real channel of a test service, once with read speech and once with silence, and
 * looks at the order of the events and at the last one. Speech has to end in raw and refined text,
 * silence in a failure that says why.
 */
import { expect, test } from 'vitest';
import {
  StreamDictationRequestSchema,
  StreamDictationResponseSchema,
} from '../../src/schema/gen/dictation/v1/dictation_pb';
import { startTestService } from '../testing';
import { readingSound } from './testing';

test('what is dictated appears while it is said, and whole when the button is let go', async () => {
  const service = await startTestService();
  const { accessToken } = await service.signIn();
  const { body } = await service.call('GET /dictation/capabilities', undefined, accessToken);
  expect(body.supportedScenes).toEqual(['DICTATION_SCENE_NOTE', 'DICTATION_SCENE_QUERY']);
  expect(body.spokenLanguages).toContain('en');

  const dictate = async (sound: Buffer) => {
    const channel = await service.openChannel('/ws/dictation', {
      subprotocol: 'parlevo.v1.dictation',
      sends: StreamDictationRequestSchema,
      receives: StreamDictationResponseSchema,
      accessToken,
    });
    channel.send({ frame: { case: 'start', value: { sampleRate: 16_000 } } });
    // 8192 bytes are 4096 samples of 16 bits, so a frame holds 256 ms at 16 kHz.
    for (let at = 0; at < sound.length; at += 8192)
      channel.send({ frame: { case: 'audio', value: sound.subarray(at, at + 8192) } });
    channel.send({ frame: { case: 'stop', value: {} } });
    const last = () => channel.received.at(-1)?.event;
    await expect.poll(() => last()?.case, { timeout: 20_000 }).toMatch(/completed|failed/);
    channel.close();
    return { last: last(), cases: channel.received.map(({ event }) => event.case) };
  };
  const { last, cases } = await dictate(await readingSound());
  expect(cases[0]).toBe('partial');
  // Compares everything from rawFinal on, so a partial that came after it would fail the test.
  expect(cases.slice(cases.indexOf('rawFinal'))).toEqual(['rawFinal', 'refineDelta', 'completed']);
  expect(last?.case === 'completed' && last.value.rawText).toMatch(
    /he was not an.*he might even have been made/i,
  );
  expect(last?.case === 'completed' && last.value.refinedText).toMatch(
    /^He was not an[^.]*\. He might [^.]*\.$/,
  );
  // 64,000 zero bytes are two seconds of silence at 16 kHz. They bring no line, so the raw text
  // stays empty.
  expect((await dictate(Buffer.alloc(64_000))).last).toMatchObject({
    case: 'failed',
    value: { code: 'DICTATION_NOT_UNDERSTOOD' },
  });
  await service.close();
});
