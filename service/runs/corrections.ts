// Corrected transcripts are read again in the background, so that the memory quotes the words as they stand now.
import type { Memory } from '../memory/memory';
import type { Moments } from '../moments/moment';
import type { Service } from '../pieces';
import type { Reader } from '../reading/reader';
import type { RunStore } from './runs';

interface CorrectionTools {
  runs: RunStore;
  moments: Moments;
  memory: Memory;
  reader: Reader;
}

/** Answers the function to call once a correction is stored. Begins with what the last end of the service left unread. */
export function startCorrections(
  { server }: Service,
  { runs, moments, memory, reader }: CorrectionTools,
): () => void {
  const closing = new AbortController();
  server.addHook('preClose', async () => closing.abort());
  let isReading = false;

  async function readAll(): Promise<void> {
    if (isReading) return;
    isReading = true;
    try {
      for (let [id] = memory.corrected(); id !== undefined; [id] = memory.corrected())
        await readAgain(id).catch((error: unknown) => {
          if (closing.signal.aborted) throw error;
          console.error(`The corrected words of moment ${id} could not be read:`, error);
          memory.correct(id, false);
        });
    } catch {
      // The service ends, and goes on with it when it is back.
    } finally {
      isReading = false;
    }
  }

  async function readAgain(momentId: number): Promise<void> {
    const { userId, occurredAt } = moments.find(momentId)!;
    const startedAt = new Date(occurredAt);
    const transcript = runs.transcripts.whole(momentId)!;
    const words = { in: 'transcript', segments: transcript.segments } as const;
    const about = { documentId: '', momentId: String(momentId), startedAt, generatedAt: startedAt };
    const reading = await reader.read({ words, about }, closing.signal);
    // Corrected once more meanwhile, it is read once more.
    if (reading && runs.transcripts.revisionOf(momentId) === transcript.revision)
      memory.remember({ id: momentId, userId, occurredAt: startedAt }, reading.learnt);
  }

  const begin = () => void readAll();
  begin();
  return begin;
}
