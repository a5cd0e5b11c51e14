/*
 * Checks the decision of what a recording needs next, one table row for each situation. A row
 * gives the expected step, then the manifest, the segments and the upload, which are passed to
 * `nextStep` in that order. Small builders fill in a recording that is still being captured and
 * already has an upload, so a row names just what differs. Nothing is stored or sent, and no row
 * depends on another.
 */
import { expect, test } from 'vitest';
import { RecordingUploadStatus } from '../../schema/gen/parlevo/v1/recording_upload_pb';
import {
  newManifest,
  type LocalRecordingSegment,
  type RecordingManifest,
  type SegmentPhase,
} from './manifest';
import { nextStep } from './nextStep';

const { OPEN, FINALIZING, COMPLETED, EXPIRED } = RecordingUploadStatus;

function manifest(fields: Partial<RecordingManifest> = {}): RecordingManifest {
  const recording = { ownerId: 1, filename: 'r.webm', mimeType: 'audio/webm' };
  // `fields` comes last, so a row can also take the upload id away with an explicit `undefined`,
  // which leads to `create`.
  return { ...newManifest(recording), recordingUploadId: 'u', ...fields };
}

/** One a minute, each measured a second longer by the service. */
function segments(...phases: SegmentPhase[]): LocalRecordingSegment[] {
  // Two available segments end at 60,000 + 61,000 = 121,000 ms. After one, a `LOCAL_ONLY` second
  // moves from 60,000 to 61,000, while one in flight keeps 60,000.
  return phases.map((phase, index) => ({
    localId: 'r',
    sequence: index + 1,
    startOffsetMs: index * 60_000,
    candidateDurationMs: 60_000,
    durationMs: phase === 'AVAILABLE' ? 61_000 : undefined,
    sizeBytes: 1,
    sha256: '',
    phase,
  }));
}

const upload = (status: RecordingUploadStatus, availableSegmentCount = 0) => ({
  status,
  availableSegmentCount,
});
/**
 * Shorter than the 121,000 ms that two confirmed segments reach, so `finalize` has to take the
 * larger number.
 */
const sealed = { phase: 'SEALED', expectedSegmentCount: 2, durationMs: 90_000 } as const;
/**
 * `nextStep` looks at whether there is an asset, not at what is in it.
 */
const asset = { id: 7 } as RecordingManifest['asset'];
const done = 'AVAILABLE';
const local = 'LOCAL_ONLY';

test.each<[situation: string, step: object, ...state: Parameters<typeof nextStep>]>([
  ['the service knows nothing', { do: 'create' }, manifest({ recordingUploadId: undefined }), [], undefined],
  ['the first minute is being recorded', { do: 'rest' }, manifest(), [], upload(OPEN)],
  [
    'a minute is full',
    { do: 'upload', startOffsetMs: 61_000 },
    manifest(),
    segments(done, local, local),
    upload(OPEN, 1),
  ],
  [
    'a post may have arrived',
    { do: 'upload', startOffsetMs: 60_000 },
    manifest(),
    segments(done, 'POST_IN_FLIGHT'),
    upload(OPEN, 1),
  ],
  ['the service has lost one', { do: 'recount' }, manifest(), segments(done, done), upload(OPEN, 1)],
  ['the service has lost all', { do: 'recount' }, manifest(), segments(done), upload(OPEN, 0)],
  ['people still speak', { do: 'rest' }, manifest(), segments(done, done), upload(OPEN, 2)],
  ['the end is not stored yet', { do: 'rest' }, manifest(sealed), segments(done), upload(OPEN, 1)],
  [
    'everything has arrived',
    { do: 'finalize', segmentCount: 2, durationMs: 121_000 },
    manifest(sealed),
    segments(done, done),
    upload(OPEN, 2),
  ],
  ['the service joins', { do: 'wait' }, manifest(sealed), segments(done, done), upload(FINALIZING, 2)],
  ['the service has joined', { do: 'wait' }, manifest(sealed), segments(done, done), upload(COMPLETED, 2)],
  ['the upload is too old', { do: 'giveUp' }, manifest(sealed), segments(done, local), upload(EXPIRED, 1)],
  ['nobody knows where to put it', { do: 'rest' }, manifest({ asset }), [], undefined],
  [
    'its moment is known',
    { do: 'attach' },
    manifest({ asset, target: { momentId: 5 }, attachmentTargetConfirmed: true }),
    [],
    undefined,
  ],
])('%s', (_, step, ...state) => {
  // A partial match: the `segment` of an upload and the `reason` for giving up are not compared.
  expect(nextStep(...state)).toMatchObject(step);
});
