// The inside of the process that transcribes stored recordings.
import { createRecogniser } from './recogniser';
import { SoundUnreadable } from './sound';
import { transcribe } from './transcribe';
import { threads, type Order, type Report } from './transcriber';

const recogniser = createRecogniser(threads);
const going = new Map<number, AbortController>();
const tell = (report: Report) => process.send?.(report);

process.on('message', async (order: Order) => {
  const { id } = order;
  if ('stop' in order) return going.get(id)?.abort(new Error('The transcription was stopped.'));
  const stopping = new AbortController();
  going.set(id, stopping);
  try {
    await transcribe(recogniser, order.file, {
      signal: stopping.signal,
      only: order.only,
      heard: (lines) => tell({ id, heard: lines }),
      progress: (reached) => tell({ id, progress: reached }),
    });
    tell({ id, done: true });
  } catch (error) {
    tell({ id, failed: (error as Error).message, isUnreadable: error instanceof SoundUnreadable });
  } finally {
    going.delete(id);
  }
});

// The service has ended.
process.on('disconnect', () => process.exit());
