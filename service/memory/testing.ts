// For tests: a service whose moments are there at once, as if their runs had just ended.
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';
import { MomentStatus, MomentType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { RunStatus } from '../../src/schema/gen/summary/v1/run_pb';
import type { MomentWords } from '../minutes/words';
import { read } from '../reading/read';
import type { Settings } from '../settings';
import { startTestService, type SignedIn, type TestService } from '../testing';

interface NewMemory {
  title?: string;
  /** Now when left out. */
  startedAt?: Date;
  durationMs?: number;
  /** Either what was said, or what the user noted. */
  segments?: readonly TranscriptSegment[];
  text?: string;
}

export interface MemoryTest extends TestService {
  /** Returns the id of the moment; with `id`, a moment that is there is run again. */
  add(user: SignedIn, moment: NewMemory, id?: number): number;
}

export async function startMemoryTest(changes: Partial<Settings> = {}): Promise<MemoryTest> {
  const service = await startTestService(changes);
  const { moments, memory, runs } = service.areas;
  return {
    ...service,
    add({ userId }, { title = '', startedAt = new Date(), durationMs = 0, segments, text = '' }, known) {
      const created = {
        userId,
        title,
        occurredAt: startedAt.getTime(),
        durationSec: Math.round(durationMs / 1000),
      };
      const id =
        known ??
        moments.create({
          ...created,
          type: segments ? MomentType.CONVERSATION : MomentType.NOTE,
          status: MomentStatus.DONE,
        }).id;
      const about = { documentId: `${id}`, momentId: `${id}`, startedAt, generatedAt: startedAt };
      const words: MomentWords = segments
        ? { in: 'transcript', segments }
        : { in: 'text', text, kind: 'note' };
      const { minutes, learnt } = read(words, about);
      const runId = runs.start(id);
      runs.keepMinutes(runId, minutes.document, '');
      runs.change(runId, { status: RunStatus.COMPLETED });
      moments.change(id, { summary: minutes.summary });
      memory.proposeFrom({ id, userId, occurredAt: startedAt }, learnt, minutes.suggestions);
      return id;
    },
  };
}
