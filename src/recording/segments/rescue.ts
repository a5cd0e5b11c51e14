// A recording whose page went away before its end: what it had stored is the recording.
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import { getManifest, getPartKeys, getParts, getSegments, putSegments, updateManifest } from './database';
import { endOfSegment, isSealedOrLater, type LocalRecordingSegment, type RecordingPart } from './manifest';

/** What follows a change of segment this closely has no sound yet, only a header. */
export const leastSegmentMs = 100;
/** More than a header takes, less than a tenth of a second of sound with its header. */
const leastSegmentBytes = 1000;

/** Parts that follow each other, from the first: a missing one would make the rest unreadable. */
function unbroken(parts: readonly RecordingPart[]): RecordingPart[] {
  const end = parts.findIndex(({ part }, index) => part !== index + 1);
  return end < 0 ? [...parts] : parts.slice(0, end);
}

/** The segment as its parts make it; undefined when there is no sound at all. */
export async function segmentOfParts(
  localId: string,
  sequence: number,
): Promise<LocalRecordingSegment | undefined> {
  const parts = unbroken(await getParts(localId, sequence));
  const last = parts.at(-1);
  if (!last) return undefined;
  const hash = sha256.create();
  for (const { bytes } of parts) hash.update(new Uint8Array(bytes));
  return {
    localId,
    sequence,
    startOffsetMs: last.startOffsetMs,
    candidateDurationMs: Math.max(1, last.endOffsetMs - last.startOffsetMs),
    sizeBytes: parts.reduce((sum, { bytes }) => sum + bytes.byteLength, 0),
    sha256: bytesToHex(hash.digest()),
    phase: 'LOCAL_ONLY',
  };
}

/** All that is stored without a gap from the first second on. */
async function rescuedSegments(localId: string): Promise<LocalRecordingSegment[]> {
  const segments = await getSegments(localId);
  const known = new Set(segments.map(({ sequence }) => sequence));
  const withSound = new Set((await getPartKeys(localId)).map(([, sequence]) => sequence));
  for (const sequence of withSound) {
    const rescued = known.has(sequence) ? undefined : await segmentOfParts(localId, sequence);
    if (rescued) segments.push(rescued);
  }
  const ordered = segments.toSorted((a, b) => a.sequence - b.sequence);
  const gap = ordered.findIndex(({ sequence }, index) => sequence !== index + 1);
  const whole = gap < 0 ? ordered : ordered.slice(0, gap);
  const last = whole.at(-1);
  const isSilent =
    last !== undefined &&
    (last.sizeBytes < leastSegmentBytes || (whole.length > 1 && last.candidateDurationMs < leastSegmentMs));
  return isSilent ? whole.slice(0, -1) : whole;
}

const endOf = (segments: readonly LocalRecordingSegment[]) => Math.max(0, ...segments.map(endOfSegment));

export async function rescuableSeconds(localId: string): Promise<number> {
  return endOf(await rescuedSegments(localId)) / 1000;
}

/** Ends the recording where its stored sound ends. False when there is none. */
export async function sealRescued(localId: string): Promise<boolean> {
  const manifest = await getManifest(localId);
  if (!manifest) return false;
  if (isSealedOrLater(manifest)) return true;
  const whole = await rescuedSegments(localId);
  if (whole.length === 0) return false;
  await putSegments(localId, whole);
  await updateManifest(localId, () => ({
    phase: 'SEALED',
    expectedSegmentCount: whole.length,
    durationMs: endOf(whole),
  }));
  return true;
}
