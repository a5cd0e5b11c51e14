// Recordings while they are being made. Each has its moment from the first second on, and a run that waits for its end.
import { EventEmitter, once } from 'node:events';
import { setImmediate as letOthersWork } from 'node:timers/promises';
import type { Conferences } from '../conferences/conferences';
import type { Failure } from '../core/errors';
import { within } from '../core/timeLimit';
import type { Moments } from '../moments/moment';
import type { Service } from '../pieces';
import type { RunStore } from '../runs/runs';
import type { Recogniser } from '../speech/recogniser';
import { addChannel, momentDeleted } from './channel';
import { createHeardLiveStore } from './heardLive';
import type { HeardLive } from './timeline';

/** What a run needs of it. */
export interface Live {
  /** What was heard while the moment was recorded, once its recording is over. Undefined for every other moment. */
  heardOf(momentId: number, signal: AbortSignal): Promise<HeardLive | undefined>;
  /** A recorded moment whose transcript doesn't have all words yet. */
  lacksWords(momentId: number): boolean;
  /** Its transcript has them all. Call it in the transaction that stores it. */
  forget(momentId: number): void;
}

/** A recording that was begun and left at once, as by a page that was closed. Nobody misses it. */
const leastRecordingMs = 1000;
const longestTimerMs = 24 * 60 * 60_000;

export function addLive(
  service: Service,
  others: { moments: Moments; runs: RunStore; recogniser: Recogniser; conferences: Conferences },
): Live {
  const { moments, runs, conferences } = others;
  const patienceMs = service.settings.recorderPatienceSeconds * 1000;
  const heardLive = createHeardLiveStore(service.database);
  /** Tells, by the id of a moment, that its recording may be over. */
  const news = new EventEmitter().setMaxListeners(0);
  const lastSeen = new Map<number, number>();
  const startedAt = Date.now();
  const channel = addChannel(service, { ...others, heardLive }, (momentId) => {
    lastSeen.set(momentId, Date.now());
    news.emit(String(momentId));
  });

  function forget(momentId: number, reason?: Failure): void {
    channel.end(momentId, reason);
    lastSeen.delete(momentId);
    heardLive.remove(momentId);
  }

  /** One that the user has corrected meanwhile is left alone until there is more to hear. */
  const lacksWords = (momentId: number) =>
    heardLive.recording(momentId) !== undefined &&
    (!moments.find(momentId)?.transcriptUserEdited ||
      channel.isRecording(momentId) ||
      moments.recordingOf(momentId) !== undefined);

  function msToWait(momentId: number): number {
    if (channel.isRecording(momentId)) return Infinity;
    if (moments.recordingOf(momentId)) return 0;
    if (heardLive.heard(momentId).missing.length === 0) return 0;
    return Math.max(0, (lastSeen.get(momentId) ?? startedAt) + patienceMs - Date.now());
  }

  /** That ends the run that asked. */
  async function remove(momentId: number, signal: AbortSignal): Promise<void> {
    service.database.transaction(() => moments.remove(moments.find(momentId)!))();
    await letOthersWork(undefined, { signal });
  }

  moments.onDeleted(({ id }) => forget(id, momentDeleted()));
  moments.onSound((moment) => {
    news.emit(String(moment.id));
    if (lacksWords(moment.id) && !runs.isGoing(moment.id)) moments.startRun(moment);
  });

  return {
    async heardOf(momentId, signal) {
      if (!heardLive.recording(momentId)) return undefined;
      for (let ms = msToWait(momentId); ms > 0; ms = msToWait(momentId)) {
        const untilNews = (limit: AbortSignal) => once(news, String(momentId), { signal: limit });
        await within(Math.min(ms, longestTimerMs), signal, untilNews).catch(() => signal.throwIfAborted());
      }
      const heard = heardLive.heard(momentId);
      const isLeft = heard.missing.length > 0 && !moments.recordingOf(momentId);
      if (isLeft && heard.durationMs < leastRecordingMs) await remove(momentId, signal);
      // From here on they are the run's.
      heardLive.forgetVoices(momentId);
      conferences.relay(momentId, { case: 'sessionCompleted', value: {} });
      return heard;
    },
    lacksWords,
    forget: (momentId) => forget(momentId),
  };
}
