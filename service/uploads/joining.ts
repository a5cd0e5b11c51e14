// Joins finished recordings in the background. What a restart cuts off begins anew.
import fs from 'node:fs';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  RecordingSegmentStatus,
  RecordingUploadCompleteness,
  RecordingUploadStatus,
} from '../../src/schema/gen/parlevo/v1/recording_upload_pb';
import type { Assets } from '../moments/assets';
import type { Service } from '../pieces';
import { joinSegments } from './joinSegments';
import type { RecordingTable, RecordingUpload } from './recordingTable';

export interface Joining {
  /** Begins it, or joins in. Resolves when the recording is whole or the time is over, whichever comes first. */
  of(uploadId: string, withinMs: number): Promise<void>;
}

/** A broken recording won't get better. */
export const mostAttempts = 3;
/**
 * Also the pause after a full disk, which is tried again without counting.
 */
const pauseBetweenAttemptsMs = 5000;

export function createJoining(service: Service, table: RecordingTable, assets: Assets): Joining {
  const { database, objects, server, settings } = service;
  const folder = path.join(settings.dataFolder, 'joining');
  // Holds half-made files only. Whatever an earlier run left here is useless, since joining starts
  // over from the segments.
  fs.rmSync(folder, { recursive: true, force: true });
  fs.mkdirSync(folder, { recursive: true });
  // One promise per upload. Two joins of the same recording would write to the same file and the
  // same object.
  const running = new Map<string, Promise<void>>();
  const stopped = new AbortController();
  server.addHook('onClose', async () => {
    // Ends the pauses and lets no new attempt begin. A join that is already under way is awaited,
    // so it doesn't outlive the server.
    stopped.abort();
    await Promise.all(running.values());
  });

  const isWanted = (upload: RecordingUpload | undefined) =>
    upload?.status === RecordingUploadStatus.FINALIZING && !stopped.signal.aborted;

  async function join(id: string): Promise<void> {
    const upload = table.find(id);
    if (!upload || !isWanted(upload)) return;
    // Segments beyond the announced count and those that never became available are left out; the
    // count below notices the missing ones.
    const segments = table
      .segments(id)
      .filter(({ sequence }) => sequence <= upload.expectedSegmentCount)
      .filter(({ status }) => status === RecordingSegmentStatus.AVAILABLE);
    const file = path.join(folder, id);
    const objectKey = `assets/${id}`;
    try {
      const { mimeType, durationMs, unreadable } = await joinSegments(
        segments.map((segment) => ({
          file: objects.fileOf(table.objectKeyOf(segment)),
          startMs: segment.startOffsetMs,
        })),
        file,
      );
      // A service that was killed right here before has left one behind.
      objects.remove(objectKey);
      const { sizeBytes } = await objects.write(objectKey, mimeType, fs.createReadStream(file));
      // Joining takes time, so the upload is read again: it may have been given up meanwhile. The
      // asset, the link to it and the new status are stored together or not at all.
      database.transaction(() => {
        const current = table.find(id);
        // No asset will point to the object that was just written, so it goes too.
        if (!current || !isWanted(current)) return objects.remove(objectKey);
        const { userId, filename, expectedSegmentCount } = current;
        const type = SourceType.AUDIO;
        // Rounds up: 61,200 ms become 62 s, and a very short recording doesn't end up with 0.
        const durationSec = Math.ceil(durationMs / 1000);
        const asset = assets.add({ userId, objectKey, filename, mimeType, sizeBytes, type, durationSec });
        // With 5 segments expected, 4 available ones make it partial, and so do 5 of which one
        // can't be read.
        const isWhole = segments.length === expectedSegmentCount && unreadable.length === 0;
        table.update({
          ...current,
          status: RecordingUploadStatus.COMPLETED,
          completeness: isWhole ? RecordingUploadCompleteness.FULL : RecordingUploadCompleteness.PARTIAL,
          assetId: asset.id,
        });
        // Goes through all segments again, including those that were filtered out above.
        for (const segment of table.segments(id)) objects.remove(table.objectKeyOf(segment));
      })();
    } finally {
      // The object store has its own copy by now, or the attempt failed; force covers a file that
      // was never made.
      fs.rmSync(file, { force: true });
    }
  }

  async function joinWithPatience(id: string): Promise<void> {
    while (isWanted(table.find(id))) {
      try {
        // The await matters: without it a failed join would leave the function past the catch, and
        // nothing would be tried again.
        return await join(id);
      } catch (error) {
        const { code, message } = error as NodeJS.ErrnoException;
        service.print(`A recording could not be joined: ${message}`);
        // A full disk can be emptied, however long that takes.
        if (code !== 'ENOSPC' && code !== 'SQLITE_FULL') countAttempt(id, message);
        // Closing the server rejects this wait. The error is swallowed because the loop's
        // condition then ends the work.
        await wait(pauseBetweenAttemptsMs, undefined, { signal: stopped.signal }).catch(() => {});
      }
    }
  }

  function countAttempt(id: string, error: string): void {
    const upload = table.find(id);
    if (!upload || !isWanted(upload)) return;
    // With 3 attempts allowed, the first two failures keep the status and the third sets FAILED,
    // which also ends the loop in joinWithPatience.
    const attempts = upload.attempts + 1;
    const status = attempts < mostAttempts ? upload.status : RecordingUploadStatus.FAILED;
    table.update({ ...upload, attempts, status, error });
  }

  function start(id: string): Promise<void> {
    // The entry is deleted when the work ends, so a later call can begin again. That happens after
    // the line below has stored it, because finally runs its callback later, even for work that
    // ends at once.
    const joined = running.get(id) ?? joinWithPatience(id).finally(() => running.delete(id));
    running.set(id, joined);
    return joined;
  }

  // Picks up what was still finalizing when the service last stopped, without holding up the
  // start.
  for (const { id } of table.finalizing()) void start(id);

  return {
    // When the time runs out the joining goes on in the background. The promise doesn't tell which
    // came first, so the caller has to look at the upload. The timer doesn't keep the process
    // alive.
    of: (id, withinMs) => Promise.race([start(id), wait(withinMs, undefined, { ref: false })]),
  };
}
