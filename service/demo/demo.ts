// Sample data that shows everything the product can do, in an account of its own. What else is in the data folder stays as it is.
import type { PreparedService } from '../service';
import { calendarAround } from './calendar';
import { visitAs } from './calls';
import { user } from './content/script';
import { fillAdministration } from './fillAdministration';
import { fillConferences } from './fillConferences';
import { consultMemory, fillMemory } from './fillMemory';
import { fillMoments } from './fillMoments';
import { endWhatIsOver } from './laterStart';

/** No phone has this number, so nobody's account can be taken for the sample one. */
export const samplePhone = '10012345678';
export const signInHint = `The sample data belongs to ${user.name}: sign in with the phone number ${samplePhone}.`;
const sampleEmail = 'maya@hutbound.example';
/** Before her first recording: nobody welcomes her as new. */
const accountAgeDays = 300;

export type SampleData = Awaited<ReturnType<typeof fill>>;

/**
 * Returns nothing where the sample data is already; there, only what was under way is brought to its end. Call it while nobody
 * else uses the service.
 */
export async function fillWithSampleData(
  service: PreparedService,
  now = new Date(),
): Promise<SampleData | undefined> {
  const { database, users } = service;
  const known = users.find({ provider: 'phone', identifier: samplePhone });
  if (!known) service.print('Making the sample data (once, a few seconds) …');
  // All or nothing: a start that is broken off leaves nothing behind, and the next one begins anew.
  database.exec('BEGIN');
  try {
    let data: SampleData | undefined;
    if (known) await endWhatIsOver(service, known.id, now);
    else data = await fill(service, now);
    database.exec('COMMIT');
    return data;
  } catch (error) {
    database.exec('ROLLBACK');
    throw error;
  }
}

async function fill(service: PreparedService, now: Date) {
  const { database, users } = service;
  const { id: userId } = users.create(user.name, null, [
    { provider: 'phone', identifier: samplePhone },
    { provider: 'email', identifier: sampleEmail },
  ]);
  // The first account of the folder: this one, if it was empty.
  const administratorId = database
    .prepare<[], number>('SELECT id FROM users WHERE is_administrator = 1 ORDER BY id')
    .pluck()
    .get()!;
  const visit = visitAs(service, userId);
  try {
    const calendar = calendarAround(now);
    const joined = calendar.at(-accountAgeDays, '09:00').getTime();
    database.prepare('UPDATE users SET created_at = ? WHERE id = ?').run(joined, userId);
    const administrator = visit.asAdministrator(administratorId);
    await fillMemory(visit.call, calendar);
    const moments = await fillMoments(service, userId, calendar);
    await consultMemory(visit.call);
    const conference = await fillConferences(service, { ...visit, administrator, userId, calendar, moments });
    const shares = await fillAdministration(service, {
      administrator,
      administratorId,
      call: visit.call,
      moments,
    });
    return { userId, phone: samplePhone, moments, conference, shares };
  } finally {
    visit.end();
  }
}
