// What was under way when the sample data was made is over by a later start: no talk is live for days.
import { MomentStatus } from '../../src/schema/gen/parlevo/v1/moment_pb';
import type { PreparedService } from '../service';
import { liveFromTheRidge } from './content/talks';
import { recordingsOf } from './files/speech';
import { createMomentWriter, soundFile } from './momentWriter';

/** The talk ends within it. */
const longestMs = 60 * 60 * 1000;

export async function endWhatIsOver(service: PreparedService, userId: number, now: Date): Promise<void> {
  const { moments, conferences } = service.areas;
  // Moments that really wait have a run.
  const waiting = service.database.prepare<[number, number, number], { id: number; title: string }>(
    `SELECT id, title FROM moments
       WHERE user_id = ? AND status = ? AND summary_run_id = '' AND occurred_at < ?`,
  );
  const momentsWith = (status: MomentStatus) => waiting.all(userId, status, now.getTime() - longestMs);

  for (const { id } of momentsWith(MomentStatus.PENDING)) moments.startRun(moments.require(id, userId));

  const [live] = momentsWith(MomentStatus.PROCESSING);
  if (!live) return;
  const write = createMomentWriter(service, userId);
  const [sound] = await recordingsOf([liveFromTheRidge]);
  const recording = await write.store(soundFile(live.title, liveFromTheRidge, sound!), 'sample/live');
  write.hear(live.id, liveFromTheRidge, recording);
  conferences.relay(live.id, { case: 'sessionCompleted', value: {} });
}
