// A minute without a network: how long until live transcription is where the speaker is.
// The browser's slow lines don't slow down sockets, so this one is as fast as the machine.
import { startRecording, stopRecording } from '../support/equipment';
import { seconds, type Figure } from '../support/figures';
import type { Studio } from './studio';

const spokenFirstMs = 5000;
const lostMs = 60_000;
const frameMs = 64;
const limitMs = 120_000;

export async function benchLostConnection(studio: Studio): Promise<Figure> {
  const { page, context } = await studio.enter();
  const session = await context.newCDPSession(page);
  await session.send('Network.enable');
  // Only offline changes between calls: no added latency, and -1 means no limit on throughput.
  const line = (offline: boolean) =>
    session.send('Network.emulateNetworkConditions', {
      offline,
      latency: 0,
      downloadThroughput: -1,
      uploadThroughput: -1,
    });
  await startRecording(page);
  await page.waitForTimeout(spokenFirstMs);
  await line(true);
  await page.waitForTimeout(lostMs);
  // Counted just before the line returns, so whatever was tried during the outage is already in it
  // and only later connections are new.
  const before = await page.evaluate(() => window.watched.connections.length);
  await line(false);
  const backAt = Date.now();
  // The function runs in the page and sees none of this file's constants, so they are passed in. A
  // timeout becomes false and thus a missed aim, instead of ending the bench.
  const caughtUp = await page
    .waitForFunction(
      ({ before, leastFrames, mostNewFrames }) => {
        const { connections } = window.watched;
        const last = connections.at(-1);
        // There must be a new connection, with nothing left waiting in its socket.
        if (!last || connections.length === before || last.socket.bufferedAmount > 0) return false;
        const inLastSecond = last.sent.filter(({ at }) => at > performance.now() - 1000).length;
        // More than 60,000 / 64 = 937.5 frames means that the lost minute has gone through this
        // connection. From 1 to 17 in the last second (16 rounded up, and one to spare) is the
        // pace of speech; while catching up, there are more.
        return last.sent.length > leastFrames && inLastSecond > 0 && inLastSecond <= mostNewFrames;
      },
      { before, leastFrames: lostMs / frameMs, mostNewFrames: Math.ceil(1000 / frameMs) + 1 },
      { timeout: limitMs, polling: 100 },
    )
    .then(() => true)
    .catch(() => false);
  // This includes up to about a second in which the last hurried frames still count as recent.
  const tookMs = Date.now() - backAt;
  // Read before the recording stops, so that stopping can't add to it. 1 is the reconnection
  // itself; 2 would mean that it dropped again.
  const connections = (await page.evaluate(() => window.watched.connections.length)) - before;
  await stopRecording(page);
  await context.close();
  return {
    name: 'Caught up after a minute without network',
    measured: `${caughtUp ? seconds(tookMs) : `not in ${seconds(limitMs)}`}, ${connections} connection${connections === 1 ? '' : 's'}`,
    aim: 'caught up, no second drop',
    isMet: caughtUp && connections === 1,
  };
}
