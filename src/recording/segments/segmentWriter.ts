// Puts the sound of one segment on the disk while it is being recorded, second by second.
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import { putParts } from './database';
import type { LocalRecordingSegment, RecordingPart } from './manifest';

export interface SegmentWriter {
  /** How often the recorder has delivered sound. */
  readonly partCount: number;
  /** What can't be written now is written with what comes next. */
  add(sound: Blob, endOffsetMs: number): void;
  /** Writes what is left. Fails when that isn't possible now. */
  flush(): Promise<void>;
  /** After the last sound, and once: the segment as it is to be stored; undefined without any sound. */
  close(endOffsetMs: number): Promise<LocalRecordingSegment | undefined>;
}

/** @param noted is told after each attempt to write, with the failure if there was one */
export function createSegmentWriter(
  place: Pick<RecordingPart, 'localId' | 'sequence' | 'startOffsetMs'>,
  noted: (failure?: unknown) => void,
): SegmentWriter {
  const unwritten: RecordingPart[] = [];
  /** Of all its sound so far: at the end, nothing has to be read again. */
  const hash = sha256.create();
  let sizeBytes = 0;
  let partCount = 0;
  let writing: Promise<void> = Promise.resolve();

  async function flush(): Promise<void> {
    if (unwritten.length === 0) return;
    const parts = [...unwritten];
    await putParts(place.localId, parts);
    unwritten.splice(0, parts.length);
    noted();
  }

  async function keep(sound: Blob, part: Omit<RecordingPart, 'bytes'>, before: Promise<void>): Promise<void> {
    const bytes = await sound.arrayBuffer();
    await before;
    sizeBytes += bytes.byteLength;
    hash.update(new Uint8Array(bytes));
    unwritten.push({ ...part, bytes });
    await flush().catch(noted);
  }

  return {
    get partCount() {
      return partCount;
    },
    add(sound, endOffsetMs) {
      writing = keep(sound, { ...place, part: ++partCount, endOffsetMs }, writing);
    },
    flush,
    async close(endOffsetMs) {
      await writing;
      if (sizeBytes === 0) return undefined;
      return {
        ...place,
        candidateDurationMs: Math.max(1, endOffsetMs - place.startOffsetMs),
        sizeBytes,
        sha256: bytesToHex(hash.digest()),
        phase: 'LOCAL_ONLY',
      };
    },
  };
}
