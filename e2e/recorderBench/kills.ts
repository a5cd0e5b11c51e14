// The page's process dies at any moment, again and again. What arrives in the service afterwards is compared with what was
// said.
import type { Page } from '@playwright/test';
import { openSound } from '../../service/speech/sound';
import { startRecording } from '../support/equipment';
import { median, percentile, seconds, type Figure } from '../support/figures';
import { download, soundsOf, type Studio, type Visitor } from './studio';

const pagesAtOnce = 3;
const shortestMs = 1500;
/**
 * The moment of death is drawn evenly between the two: 1500 + random × 5000, so from 1.5 s to just
 * under 6.5 s of waiting.
 */
const longestMs = 6500;
const arrivalLimitMs = 90_000;

interface Loss {
  spokenMs: number;
  /** None when nothing arrived at all. */
  arrivedMs?: number;
}

/**
 * Each of the loops has a visitor of its own and kills that visitor's pages in turn. The time is
 * only looked at before a kill: one that has begun is waited for to its end, so this takes longer
 * than durationMs.
 */
export async function benchKills(studio: Studio, durationMs: number): Promise<Figure[]> {
  const endsAt = Date.now() + durationMs;
  const losses: Loss[] = [];
  let moments = 0;
  const killRepeatedly = async () => {
    const visitor = await studio.enter();
    // A visitor's recordings add up, so the count starts at 1 and is handed on as the number to
    // wait for: after the third kill there must be three.
    for (let kills = 1; Date.now() < endsAt; kills++) {
      // One page dies after the other.
      // oxlint-disable-next-line no-await-in-loop
      const loss = await killOnce(studio, visitor, kills);
      losses.push(loss);
      // Its sound could still come, and be taken for that of the next one.
      if (loss.arrivedMs === undefined) break;
    }
    moments += (await soundsOf(studio, visitor)).length;
    await visitor.context.close();
  };
  await Promise.all(Array.from({ length: pagesAtOnce }, killRepeatedly));

  // What never arrived counts as lost from beginning to end: 4000 ms spoken and no arrivedMs make
  // 4000 ms lost.
  const lostMs = losses.map(({ spokenMs, arrivedMs = 0 }) => spokenMs - arrivedMs);
  const missing = losses.filter(({ arrivedMs }) => arrivedMs === undefined).length;
  return [
    {
      name: `Sound lost when the page is killed, ${losses.length} times`,
      measured: `at most ${seconds(Math.max(...lostMs))}, p95 ${seconds(percentile(lostMs, 95))}, median ${seconds(median(lostMs))}`,
      aim: '2 s at most',
      isMet: Math.max(...lostMs) <= 2000,
    },
    {
      name: '  recordings that did not arrive, or came twice',
      measured: `${missing}, ${moments - losses.length + missing}`,
      aim: '0, 0',
      isMet: missing === 0 && moments === losses.length,
    },
  ];
}

async function killOnce(studio: Studio, visitor: Visitor, expected: number): Promise<Loss> {
  const { context, page } = visitor;
  await startRecording(page);
  await page.waitForFunction(() => window.watched.startedAt);
  // The page counts from its own beginning. With timeOrigin added, this is the time of day and can
  // be subtracted from the Date.now() that kill returns.
  const startedAt = await page.evaluate(() => performance.timeOrigin + window.watched.startedAt!);
  const next = await context.newPage();
  await page.waitForTimeout(shortestMs + Math.random() * (longestMs - shortestMs));
  const killedAt = await kill(page);
  // The next round takes its page from the visitor, so the living one has to replace the one that
  // died.
  visitor.page = next;
  await next.goto('/');
  await next.getByRole('button', { name: 'Start recording' }).waitFor();
  // The wait is counted from when the new page can record, not from the death, so a slow page load
  // doesn't use it up.
  const limit = Date.now() + arrivalLimitMs;
  for (;;) {
    // oxlint-disable-next-line no-await-in-loop
    const recordings = await soundsOf(studio, visitor);
    // The first in the list is taken as the one that has just arrived; this relies on soundsOf
    // giving the newest first.
    const spokenMs = killedAt - startedAt;
    // oxlint-disable-next-line no-await-in-loop
    if (recordings.length >= expected)
      return { spokenMs, arrivedMs: await durationOf(studio, recordings[0]!) };
    // Looked at after the recordings, so there is at least one look. Without arrivedMs, the caller
    // ends this visitor's loop.
    if (Date.now() > limit) return { spokenMs };
    // oxlint-disable-next-line no-await-in-loop
    await next.waitForTimeout(300);
  }
}

async function kill(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  // Listening begins before the command is sent; otherwise the crash could be over before anyone
  // waits for it.
  const crashed = page.waitForEvent('crash');
  const killedAt = Date.now();
  // It never answers.
  session.send('Page.crash').catch(() => undefined);
  await crashed;
  await page.close();
  return killedAt;
}

async function durationOf(studio: Studio, address: string): Promise<number> {
  const file = await download(studio, address);
  const { durationMs, blocks } = await openSound(file);
  // Only the duration is needed, so the blocks are given back unread.
  await blocks.return();
  return durationMs;
}
