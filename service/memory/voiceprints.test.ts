import { create } from '@bufbuild/protobuf';
import fs from 'node:fs';
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { TranscriptSegmentSchema } from '../../src/schema/gen/summary/v1/transcript_pb';
import { nameSpeakers } from '../runs/speakers';
import { speak } from '../speech/testing';
import { voicesOf } from '../speech/voiceTraits';
import type { SignedIn } from '../testing';
import { startMemoryTest, type MemoryTest } from './testing';

let service: MemoryTest;
let user: SignedIn;
beforeAll(async () => {
  service = await startMemoryTest();
  user = await service.signIn();
});
afterAll(() => service.close());

/** A tone of half the possible loudness, or silence. */
function sample(seconds: number, { loudness = 0.5, encoding = 'pcm_s16le' } = {}) {
  const audio = new Int16Array(seconds * 16_000).map((_, index) => Math.sin(index / 5) * loudness * 32_767);
  return { audio: Buffer.from(audio.buffer).toString('base64'), encoding, sample_rate: 16_000 };
}

const register = (body: object, { accessToken } = user) =>
  service.call('POST /voiceprints', body, accessToken);
const list = async () =>
  (await service.call('GET /voiceprints', undefined, user.accessToken)).body.voiceprints;
const storedFiles = () => fs.readdirSync(path.join(service.settings.dataFolder, 'objects')).length;

test('samples are kept with the voice they belong to, each once, and go with it', async () => {
  const take = {
    audio_sample: sample(5),
    sample_label: 'Office',
    idempotency_key: 'take-1',
    display_name: 'Mei',
    subject: 'SPEAKER_SUBJECT_SELF',
  };
  // The first answer was lost; two tries run at the same time.
  const answers = await Promise.all([register(take), register(take)]);
  const { voiceprint } = answers[0].body;
  expect(answers[1].body.voiceprint.featureId).toBe(voiceprint.featureId);
  expect(voiceprint).toMatchObject({
    displayName: 'Mei',
    sampleLabel: 'Office',
    sampleCount: 1,
    qualityScore: 0.5,
  });
  expect(storedFiles()).toBe(1);

  const more = { audio_sample: sample(30), merge_into_feature_id: voiceprint.featureId };
  expect((await register(more)).body.voiceprint).toMatchObject({ sampleCount: 2, qualityScore: 0.75 });
  const stranger = await service.signIn();
  expect((await register(more, stranger)).status).toBe(404);
  const own = `/voiceprints/${voiceprint.featureId}` as const;
  const other = { subject: 'SPEAKER_SUBJECT_OTHER' };
  expect((await service.call(`PUT ${own}/subject`, other, stranger.accessToken)).status).toBe(404);
  expect((await service.call(`PUT ${own}/subject`, other, user.accessToken)).body.voiceprint).toMatchObject(
    other,
  );

  expect(await list()).toHaveLength(1);
  expect(storedFiles()).toBe(2);
  await service.call(`DELETE ${own}`, undefined, user.accessToken);
  expect(await list()).toBeUndefined();
  expect(storedFiles()).toBe(0);
});

test('a sample without a voice is refused', async () => {
  const code = async (audio_sample: object) =>
    (await register({ audio_sample, display_name: 'Mei', subject: 1 })).body.code;
  expect(await code(sample(5, { loudness: 0.001 }))).toBe('VOICEPRINT_SAMPLE_SILENT');
  expect(await code(sample(5, { encoding: 'mp3' }))).toBe('VOICEPRINT_SAMPLE_INVALID');
  expect((await register({ audio_sample: sample(5), display_name: ' ' })).status).toBe(400);
  expect(storedFiles()).toBe(0);
});

test('a registered voice is called by its name in later recordings, a stranger by a number in the language of the user', async () => {
  const [mei, stranger] = [
    { pitch: 110, throat: 1.1 },
    { pitch: 200, throat: 0.92 },
  ];
  const pcm = Buffer.concat([100, 101, 102, 103, 104].map((line) => Buffer.from(speak(line, mei).buffer)));
  const audio_sample = { audio: pcm.toString('base64'), encoding: 'pcm_s16le', sample_rate: 16_000 };
  await register({ audio_sample, display_name: 'Mei', subject: 'SPEAKER_SUBJECT_SELF' });

  const lines = Array.from({ length: 40 }, (_, line) => ({
    segment: create(TranscriptSegmentSchema, {}),
    voices: voicesOf(speak(line, line % 5 < 2 ? mei : stranger)),
  }));
  await nameSpeakers(lines, await service.areas.memory.voices.knownTo(user.userId), 'ja');
  const namesOf = (isMei: boolean) =>
    new Set(
      lines
        .filter(({ segment }, line) => segment.speaker && line % 5 < 2 === isMei)
        .map(({ segment }) => segment.speaker!.displayName),
    );
  expect([...namesOf(true)]).toEqual(['Mei']);
  expect([...namesOf(false)]).toEqual(['発言者 2']);
});
