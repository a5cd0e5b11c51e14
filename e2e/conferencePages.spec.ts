// A conference as its visitors see it, without an account: in the hall with a phone, or far away before a wide screen.
import type { RunningService } from '../service/service';
import { organise, type OrganisedConference } from './support/conference';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { createAccount, expect, test } from './support/service';

const rooms = ['Harbour Hall', 'Lighthouse', 'Workshop Room'];
const dayCount = 4;
/**
 * Three rooms with five talks each: index 0 to 2 begin at 8:00 UTC, 3 to 5 at 9:00, and the last
 * three at 12:00.
 */
const sessionsADay = 15;

/** So many days from now, at an hour that is the same day in Madrid and in Tokyo. */
function startsAt(day: number, hour: number): string {
  // From 8:00 to 14:00 UTC, the hours used here, it is 17:00 to 23:00 in Tokyo. A day past the end
  // of the month rolls over into the next one.
  const start = new Date();
  start.setUTCDate(start.getUTCDate() + day);
  start.setUTCHours(hour, 0, 0, 0);
  return start.toISOString();
}

/** Four days from tomorrow on, in Tokyo: more sessions than a page of the list holds, and a draft. */
async function openConference(service: RunningService, slug: string): Promise<OrganisedConference> {
  const conference = await organise(service, await createAccount(service), slug);
  for (let day = 1; day <= dayCount; day++)
    for (let index = 0; index < sessionsADay; index++)
      // In the order of the programme.
      // oxlint-disable-next-line no-await-in-loop
      await conference.addSession({
        title: `Talk ${day}.${index + 1}`,
        startsAt: startsAt(day, 8 + Math.floor(index / rooms.length)),
        room: rooms[index % rooms.length]!,
      });
  await conference.publish({ timeZone: 'Asia/Tokyo' });
  // Added after publish, so it stays a draft. The room Cellar has no other talk, so its name on a
  // page would give the draft away.
  await conference.addSession({ title: 'Not decided yet', startsAt: startsAt(1, 8), room: 'Cellar' });
  return conference;
}

test('in the corridor: what is on behind this door, and back to where one was', async ({
  browser,
  service,
}) => {
  await openConference(service, 'in-the-hall');
  const context = await browser.newContext({
    baseURL: service.origin,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  });
  const page = await context.newPage();
  await page.goto('/meetings/in-the-hall');
  await expect(page.getByRole('heading', { name: 'Atlantic Paths', level: 1 })).toBeVisible();
  await expect(page.getByText('Not decided yet')).toHaveCount(0);
  await expect(page.getByText('Cellar')).toHaveCount(0);
  expect(await widerThanWindow(page)).toBe(false);
  expect(await accessibilityFaults(page)).toEqual([]);

  const secondDay = page.getByRole('button', { name: /^Day 2/ });
  const door = page.getByRole('button', { name: 'Lighthouse', exact: true });
  await secondDay.tap();
  await door.tap();
  // Only list items with a talk in them count. Day 2 has 15 talks in three rooms, which leaves
  // five behind this door.
  const rows = page.getByRole('listitem').filter({ has: page.getByRole('button', { name: /^Talk/ }) });
  await expect(rows).toHaveCount(5);
  const local = await rows.first().getByRole('time').first().textContent();
  await page.getByRole('combobox', { name: /^Times in/ }).selectOption('Times in Asia/Tokyo');
  await expect(rows.first().getByRole('time').first()).toHaveText('17:00');
  // The first talk is at 8:00 UTC, 17:00 in Tokyo. The time read before the switch has to differ,
  // or the choice would have proved nothing.
  expect(local).not.toBe('17:00');

  // Talk 2.14 has index 13: room 13 % 3 = 1, the Lighthouse, and hour 8 + 4 = 12 UTC, which the
  // session page shows as 21:00 in Tokyo.
  const last = page.getByRole('button', { name: /^Talk 2\.14/ });
  await last.tap();
  const sheet = page.getByRole('dialog', { name: 'Talk 2.14' });
  expect(await accessibilityFaults(page, '[role=dialog]')).toEqual([]);
  // Read with the sheet open and before leaving, to be compared after the way back. Further down
  // it also has to be above 0, as an unscrolled page would match without any restoring.
  const position = await page.evaluate(() => scrollY);
  await sheet.getByRole('link', { name: 'Open session' }).tap();
  await expect(page).toHaveURL(/\/in-the-hall\/sessions\/\d+$/);
  await expect(last).toBeHidden();
  await expect(page.getByText(/^Begins .+ at 21:00$/)).toBeVisible();

  await page.goBack();
  await expect(last).toBeInViewport();
  await expect(secondDay).toHaveAttribute('aria-pressed', 'true');
  await expect(door).toHaveAttribute('aria-pressed', 'true');
  expect(position).toBeGreaterThan(0);
  // Polled, since the list may be back before its scroll position is.
  await expect.poll(() => page.evaluate(() => scrollY)).toBe(position);
  await context.close();
});

test('whoever steps out of a talk sees at once what is on behind all doors', async ({ browser, service }) => {
  const conference = await organise(service, await createAccount(service), 'three-doors');
  const hoursFromNow = (hours: number) => new Date(Date.now() + hours * 60 * 60_000).toISOString();
  // Hours from now: one talk began three hours ago, one half an hour ago, and one begins in half
  // an hour, in each of the three rooms.
  for (const [when, start] of [
    ['over', -3],
    ['on', -0.5],
    ['later', 0.5],
  ] as const)
    for (const room of rooms)
      // oxlint-disable-next-line no-await-in-loop
      await conference.addSession({ title: `${room}: ${when}`, startsAt: hoursFromNow(start), room });
  await conference.publish();

  const corridor = await browser.newContext({
    baseURL: service.origin,
    viewport: { width: 390, height: 844 },
  });
  const page = await corridor.newPage();
  await page.goto('/meetings/three-doors');
  // All three have to be on the first screen of a phone, without scrolling.
  for (const room of rooms) await expect(page.getByRole('link', { name: `${room}: on` })).toBeInViewport();

  await page.getByRole('link', { name: 'Lighthouse: on' }).click();
  await expect(page.getByText('In progress')).toBeVisible();
  // The same link leads one level up each time: from the talk to its conference, and from the
  // conference to the list of conferences.
  await page.getByRole('link', { name: 'Parlevo' }).click();
  await expect(page).toHaveURL(/\/meetings\/three-doors$/);
  const other = await organise(service, await createAccount(service), 'next-door');
  await other.publish({ name: 'Next Door' });
  await page.getByRole('link', { name: 'Parlevo' }).click();
  await expect(page.getByRole('heading', { name: 'Conferences', level: 1 })).toBeVisible();
  expect(await widerThanWindow(page)).toBe(false);
  expect(await accessibilityFaults(page)).toEqual([]);
  await page.getByRole('link', { name: 'Next Door' }).click();
  await expect(page.getByRole('heading', { name: 'Next Door', level: 1 })).toBeVisible();
  await corridor.close();
});

test('who comes before the schedule sees it appear, and learns that a talk is not public yet', async ({
  browser,
  service,
}) => {
  const conference = await organise(service, await createAccount(service), 'early-birds');
  // Publishes the conference while it has no talk. The one added next stays a draft until publish
  // is called again.
  await conference.publish();
  const talk = await conference.addSession({ title: 'Talk 1', startsAt: startsAt(1, 8) });
  const page = await browser.newPage({ baseURL: service.origin });
  await page.goto(`/meetings/early-birds/sessions/${talk}`);
  await expect(page.getByRole('heading', { name: 'Session not found or not published' })).toBeVisible();
  await page.getByRole('link', { name: 'See the full schedule' }).click();
  await expect(page.getByText('Schedule not published yet')).toBeVisible();
  // The open page isn't loaded again: the talk has to appear on it.
  await conference.publish();
  await expect(page.getByRole('button', { name: /^Talk 1/ })).toBeVisible();
  await page.close();
});

test('from afar: the whole schedule stays open while the organiser changes it', async ({ page, service }) => {
  const conference = await openConference(service, 'from-afar');
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.goto('/meetings/from-afar#schedule');
  await expect(page.getByRole('heading', { name: 'Schedule' })).toBeInViewport();
  await page.getByRole('button', { name: /^Talk 1\.5/ }).click();
  const preview = page.getByRole('complementary');
  await expect(preview.getByRole('heading', { name: 'Talk 1.5' })).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  // 60 is four days of 15. The draft isn't counted.
  await page.getByRole('button', { name: 'See full schedule (60 sessions)' }).click();
  await page.getByRole('button', { name: /^Day 4/ }).click();
  await page.getByRole('button', { name: 'Expand this day (15 sessions)' }).click();
  const last = page.getByRole('button', { name: /^Talk 4\.15/ });
  await last.click();
  // Measured before the schedule changes. Goodbye comes at 14:00 UTC, two hours after this talk,
  // and must not move it: left edge and size stay equal, and the top within half a pixel.
  const place = await last.boundingBox();
  await conference.addSession({ title: 'Goodbye', startsAt: startsAt(dayCount, 14) });
  await conference.publish();
  await expect(page.getByRole('button', { name: /^Goodbye/ })).toBeVisible();
  expect(await last.boundingBox()).toEqual({ ...place, y: expect.closeTo(place!.y, 0) });
  await expect(preview.getByRole('heading', { name: 'Talk 4.15' })).toBeVisible();

  await page.getByRole('button', { name: 'Calendar', exact: true }).click();
  await page.getByRole('button', { name: 'Day', exact: true }).click();
  const calendar = page.getByRole('region', { name: 'Calendar' });
  const event = calendar.getByRole('button', { name: /^Talk 4\.2/ });
  await event.click();
  const peek = page.getByRole('dialog', { name: 'Talk 4.2' });
  // The offset set on the element itself, kept to show that the open dialog stays where it is when
  // the calendar gets another talk.
  const peekPlace = await peek.evaluate(({ style }) => style.top);
  // At 8:00 UTC like Talk 4.2, in a room no other talk has: the calendar changes at the very hour
  // the open dialog belongs to, and the room can be switched off alone below.
  await conference.addSession({ title: 'One more', startsAt: startsAt(dayCount, 8), room: 'Garden' });
  await conference.publish();
  await expect(calendar.getByRole('button', { name: /^One more/ })).toBeVisible();
  await expect(peek).toHaveCSS('top', peekPlace);
  expect(await accessibilityFaults(page)).toEqual([]);
  await page.keyboard.press('Escape');
  // Closing by keyboard has to return the focus to the event, or someone without a mouse would
  // lose their place.
  await expect(event).toBeFocused();
  await calendar.getByRole('checkbox', { name: 'Garden' }).uncheck();
  await expect(calendar.getByRole('button', { name: /^One more/ })).toBeHidden();
});
