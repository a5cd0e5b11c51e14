// A minute without a network, and then a slow one: how long until live transcription is where the speaker is.
import { seconds, type Figure } from './figures';
import { startRecording, stopRecording, type Studio } from './studio';

const spokenFirstMs = 5000;
const lostMs = 60_000;
const frameMs = 256;
const limitMs = 120_000;

export async function benchLostConnection(studio: Studio, megabits: number): Promise<Figure> {
  const { page, context } = await studio.enter();
  const session = await context.newCDPSession(page);
  await session.send('Network.enable');
  const bytesPerSecond = (megabits * 1e6) / 8;
  const line = (offline: boolean) =>
    session.send('Network.emulateNetworkConditions', {
      offline,
      latency: 20,
      downloadThroughput: bytesPerSecond,
      uploadThroughput: bytesPerSecond,
    });
  await startRecording(page);
  await page.waitForTimeout(spokenFirstMs);
  await line(true);
  await page.waitForTimeout(lostMs);
  const before = await page.evaluate(() => window.watched.connections.length);
  await line(false);
  const backAt = Date.now();
  const caughtUp = await page
    .waitForFunction(
      ({ before, frameMs }) => {
        const { connections, startedAt = 0 } = window.watched;
        const last = connections.at(-1);
        if (!last || connections.length === before) return false;
        const spoken = Math.floor((performance.now() - startedAt) / frameMs);
        // The first message begins the session. Two frames may still be on their way from the microphone.
        return last.socket.bufferedAmount === 0 && last.sent.length - 1 >= spoken - 3;
      },
      { before, frameMs },
      { timeout: limitMs, polling: 100 },
    )
    .then(() => true)
    .catch(() => false);
  const tookMs = Date.now() - backAt;
  const connections = (await page.evaluate(() => window.watched.connections.length)) - before;
  await stopRecording(page);
  await context.close();
  return {
    name: `Caught up after a minute without network, ${megabits} Mbit/s`,
    measured: `${caughtUp ? seconds(tookMs) : `not in ${seconds(limitMs)}`}, ${connections} connection${connections === 1 ? '' : 's'}`,
    aim: 'caught up, no second drop',
    isMet: caughtUp && connections === 1,
  };
}
