/*
 * Forces garbage collection every 20 ms while within() waits, and expects its limit of 200 ms to
 * end the wait all the same.
 */
import { EventEmitter, once } from 'node:events';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { within } from './timeLimit';

test('a time limit holds, whatever the collector takes', async () => {
  setFlagsFromString('--expose-gc');
  const collecting = setInterval(runInNewContext('gc') as () => void, 20);
  // Nobody emits 'never', so only the limit can end this.
  const news = new EventEmitter();
  const waiting = within(200, new AbortController().signal, (signal) => once(news, 'never', { signal }));
  // once() rejects with its own AbortError, whatever the reason of the signal.
  await expect(waiting).rejects.toMatchObject({ name: 'AbortError' });
  clearInterval(collecting);
}, 5000);
