import { expect, test } from 'vitest';
import type { Moment } from '../moments/moment';
import { hearMoment } from './hearing';

test.each([
  ['was silent', [], 'SPEECH_NOT_FOUND'],
  ['waits on the device', [{ startMs: 5000, endMs: 60_000 }], 'RECORDING_NOT_ARRIVED'],
])('a recording without words says that it %s', async (_, missing, code) => {
  const heard = { lines: [], missing, durationMs: 5000 };
  const hearing = {
    live: { heardOf: async () => heard },
    moments: { recordingOf: () => undefined, sourcesOf: () => [] },
    turns: { take: async () => () => {} },
    signal: new AbortController().signal,
    progress: () => {},
  } as unknown as Parameters<typeof hearMoment>[1];
  await expect(hearMoment({ id: 1 } as Moment, hearing)).rejects.toMatchObject({ code });
});
