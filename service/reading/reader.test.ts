import Fastify from 'fastify';
import { afterAll, expect, test } from 'vitest';
import { createReader } from './reader';

const server = Fastify();
const reader = createReader({ server });
afterAll(() => server.close());

const about = { documentId: '1', momentId: '1', startedAt: new Date(), generatedAt: new Date() };
const read = (text: string, signal = new AbortController().signal) =>
  reader.read({ words: { in: 'sources', texts: [text], kind: 'note' }, about }, signal);

test('a text that takes long is given up on demand, and the next one is read', async () => {
  const longText = 'I will send the report. '.repeat(10_000);
  const both = new AbortController();
  const isGivenUp = expect(read(longText, both.signal)).rejects.toThrow('abort');
  const next = read('We decided to meet in Vienna.');
  both.abort();
  await isGivenUp;
  expect((await next)?.minutes.summary).toBe('We decided to meet in Vienna.');
  expect(await read('…')).toBeUndefined();
});
