// Before the tests: the client with short segments and the speech of the made-up microphone, once for all workers.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { buildClient, writeSpeech } from './equipment';

/** So that a test needn't talk for minutes. */
const segmentSeconds = 2;

export default async function buildOnce() {
  const folder = await mkdtemp(path.join(tmpdir(), 'parlevo-recorder-'));
  await buildClient(path.join(folder, 'client'), segmentSeconds);
  await writeSpeech(folder);
  process.env.PARLEVO_TEST_EQUIPMENT = folder;
  return () => rm(folder, { recursive: true, force: true });
}
