// Recordings on this device. Every change is one transaction, which the browser puts in order, between tabs too: whatever
// comes after a recording was deleted finds no manifest and writes nothing.
import { openDB, type DBSchema, type IDBPDatabase } from 'idb';
import type { LocalRecordingSegment, RecordingManifest, RecordingPart } from './manifest';

interface Schema extends DBSchema {
  manifests: { key: string; value: RecordingManifest };
  segments: { key: [localId: string, sequence: number]; value: LocalRecordingSegment };
  parts: { key: [localId: string, sequence: number, part: number]; value: RecordingPart };
}

const stores = ['manifests', 'segments', 'parts'] as const;
/** On the disk before the transaction ends: a power cut then costs a second instead of a minute. */
const lasting = { durability: 'strict' } as const;

let opened: Promise<IDBPDatabase<Schema>> | undefined;

function database(): Promise<IDBPDatabase<Schema>> {
  // A full disk makes browsers close it; the next change opens it again.
  const forget = () => (opened = undefined);
  opened ??= openDB<Schema>('parlevo-segmented-recordings', 1, {
    upgrade(db) {
      db.createObjectStore('manifests', { keyPath: 'localId' });
      db.createObjectStore('segments', { keyPath: ['localId', 'sequence'] });
      db.createObjectStore('parts', { keyPath: ['localId', 'sequence', 'part'] });
    },
    terminated: forget,
  });
  opened.catch(forget);
  return opened;
}

/** Everything whose key begins so. */
const under = (...key: [localId: string, sequence?: number]) => IDBKeyRange.bound(key, [...key, []]);

export async function addManifest(manifest: RecordingManifest): Promise<void> {
  const change = (await database()).transaction('manifests', 'readwrite', lasting);
  await Promise.all([change.store.put(manifest), change.done]);
}

export async function getManifest(localId: string): Promise<RecordingManifest | undefined> {
  return (await database()).get('manifests', localId);
}

export async function getAllManifests(): Promise<RecordingManifest[]> {
  return (await database()).getAll('manifests');
}

/** The changed manifest; undefined when there is none any more. */
export async function updateManifest(
  localId: string,
  change: (manifest: RecordingManifest) => Partial<RecordingManifest>,
): Promise<RecordingManifest | undefined> {
  const transaction = (await database()).transaction('manifests', 'readwrite', lasting);
  const manifest = await transaction.store.get(localId);
  const changed = manifest && { ...manifest, ...change(manifest), updatedAt: Date.now() };
  if (changed) await transaction.store.put(changed);
  await transaction.done;
  return changed;
}

/** In their order. */
export async function getSegments(localId: string): Promise<LocalRecordingSegment[]> {
  return (await database()).getAll('segments', under(localId));
}

export async function putSegments(
  localId: string,
  segments: readonly LocalRecordingSegment[],
): Promise<void> {
  const change = (await database()).transaction(['manifests', 'segments'], 'readwrite', lasting);
  if (await change.objectStore('manifests').getKey(localId))
    await Promise.all(segments.map((segment) => change.objectStore('segments').put(segment)));
  await change.done;
}

export async function putParts(localId: string, parts: readonly RecordingPart[]): Promise<void> {
  const change = (await database()).transaction(['manifests', 'parts'], 'readwrite', lasting);
  if (await change.objectStore('manifests').getKey(localId))
    await Promise.all(parts.map((part) => change.objectStore('parts').put(part)));
  await change.done;
}

/** In their order, of one segment or of all. */
export async function getParts(localId: string, sequence?: number): Promise<RecordingPart[]> {
  const range = sequence === undefined ? under(localId) : under(localId, sequence);
  return (await database()).getAll('parts', range);
}

/** Numbers of the segments that have any sound, without reading it. */
export async function getPartKeys(
  localId: string,
): Promise<[localId: string, sequence: number, part: number][]> {
  return (await database()).getAllKeys('parts', under(localId));
}

export async function deleteRecording(localId: string): Promise<void> {
  const change = (await database()).transaction(stores, 'readwrite', lasting);
  await Promise.all([
    change.objectStore('manifests').delete(localId),
    change.objectStore('segments').delete(under(localId)),
    change.objectStore('parts').delete(under(localId)),
    change.done,
  ]);
}
