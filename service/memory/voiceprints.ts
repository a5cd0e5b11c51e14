// Voices that the user has named, and what they sound like.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { randomBytes } from 'node:crypto';
import fs from 'node:fs';
import { SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import {
  DeleteVoiceprintRequestSchema,
  DeleteVoiceprintResponseSchema,
  ListVoiceprintsRequestSchema,
  ListVoiceprintsResponseSchema,
  RegisterVoiceprintRequestSchema,
  RegisterVoiceprintResponseSchema,
  SetVoiceprintSubjectRequestSchema,
  SetVoiceprintSubjectResponseSchema,
  VoiceprintStatus,
  type RegisterVoiceprintRequest,
  type VoiceprintFeatureSchema,
} from '../../src/schema/gen/parlevo/v1/hotword_voiceprint_pb';
import { Failure } from '../core/errors';
import { toFailure } from '../core/failures';
import type { Moments } from '../moments/moment';
import type { Service } from '../pieces';
import type { RunStore } from '../runs/runs';
import { pcmReader, toSamples } from '../speech/pcm';
import { SoundUnreadable } from '../speech/sound';
import { voicesIn } from '../speech/voicesIn';
import { packVoices, sumOf, unpackVoices, voicesOf, type Voice } from '../speech/voiceTraits';
import { measureVoice } from './voiceSample';

/** The recorder stops at 4.5 MiB; base64 makes a third more of it. */
const registerBodyLimitBytes = 7 * 1024 * 1024;
/** Of what somebody said in a recording. More makes a voice no easier to recognise. */
const enoughSpeechMs = 3 * 60_000;

type VoiceprintMessage = MessageInitShape<typeof VoiceprintFeatureSchema>;

/** Where a speaker was heard: the recording of that moment is the sample. */
export interface HeardSpeaker {
  momentId: number;
  speakerId: string;
}

/** A voice that is called by its name wherever it is heard. */
export interface KnownVoice {
  featureId: string;
  displayName: string;
  subject: SpeakerSubject;
  samples: Voice[];
}

/** A speaker of a moment by the name that the user gave him there. */
export interface NamedSpeaker {
  speakerId: string;
  featureId: string;
  displayName: string;
  subject: SpeakerSubject;
}

export interface Voiceprints {
  /** Waits until the voices that were named last are described. */
  knownTo(userId: number): Promise<KnownVoice[]>;
  namedIn(momentId: number): NamedSpeaker[];
  /** By the name that the user gave it. */
  findNamed(userId: number, displayName: string): string | undefined;
  /** A new voiceprint, or further samples of one that is there. */
  addHeard(
    userId: number,
    voice: {
      displayName: string;
      subject: SpeakerSubject;
      heard: readonly HeardSpeaker[];
      mergeInto?: string;
    },
  ): VoiceprintMessage;
  /** Called in the transaction that names a speaker of a moment. */
  onNamed(handler: (momentId: number, speaker: NamedSpeaker) => void): void;
  /** The moment is gone. The user named its voices so that they are known from then on: they stay. */
  forget(momentId: number): void;
}

interface VoiceprintRow {
  id: number;
  displayName: string;
  subject: SpeakerSubject;
  createdAt: number;
  updatedAt: number;
  sampleCount: number;
  sampleLabel: string | null;
  quality: number | null;
}

interface SampleRow {
  id: number;
  objectKey: string | null;
  sampleRate: number | null;
  momentId: number | null;
  speakerId: string | null;
  voice: Buffer | null;
}

export function addVoiceprints(
  { database, objects, routes, server }: Service,
  { moments, runs }: { moments: Moments; runs: Pick<RunStore, 'transcripts'> },
): Voiceprints {
  database.tables('voiceprints', [
    `CREATE TABLE voiceprints (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       user_id INTEGER NOT NULL REFERENCES users (id),
       display_name TEXT NOT NULL,
       subject INTEGER NOT NULL,
       created_at INTEGER NOT NULL,
       updated_at INTEGER NOT NULL
     ) STRICT;
     CREATE INDEX voiceprints_of_user ON voiceprints (user_id);
     CREATE TABLE voice_samples (
       id INTEGER PRIMARY KEY,
       voiceprint_id INTEGER NOT NULL REFERENCES voiceprints (id) ON DELETE CASCADE,
       label TEXT NOT NULL,
       -- Either a file with its format,
       object_key TEXT,
       sample_rate INTEGER,
       quality REAL,
       -- the key with which it was sent,
       sent_as TEXT UNIQUE,
       -- or a speaker of a moment.
       moment_id INTEGER,
       speaker_id TEXT
     ) STRICT;
     CREATE INDEX samples_of_voiceprint ON voice_samples (voiceprint_id);
     CREATE INDEX samples_of_moment ON voice_samples (moment_id) WHERE moment_id IS NOT NULL`,
    `ALTER TABLE voice_samples ADD COLUMN voice BLOB;
     CREATE TABLE speaker_voices (
       moment_id INTEGER NOT NULL,
       speaker_id TEXT NOT NULL,
       voice BLOB NOT NULL,
       PRIMARY KEY (moment_id, speaker_id)
     ) STRICT, WITHOUT ROWID`,
    // It also held voices that nobody had named.
    `UPDATE voice_samples SET voice = speaker_voices.voice FROM speaker_voices
       WHERE voice_samples.moment_id = speaker_voices.moment_id
         AND voice_samples.speaker_id = speaker_voices.speaker_id;
     DROP TABLE speaker_voices`,
  ]);
  const withSamples = `SELECT voiceprints.*, count(voice_samples.id) AS sample_count, avg(quality) AS quality,
       (SELECT label FROM voice_samples WHERE voiceprint_id = voiceprints.id AND label <> '' ORDER BY id LIMIT 1)
         AS sample_label
     FROM voiceprints LEFT JOIN voice_samples ON voiceprint_id = voiceprints.id`;
  const ofUser = database.prepare<[number], VoiceprintRow>(
    `${withSamples} WHERE user_id = ? GROUP BY voiceprints.id ORDER BY voiceprints.id DESC`,
  );
  const byId = database.prepare<[number, string | number], VoiceprintRow>(
    `${withSamples} WHERE user_id = ? AND voiceprints.id = ? GROUP BY voiceprints.id`,
  );
  const bySentKey = database
    .prepare<[string], number>('SELECT voiceprint_id FROM voice_samples WHERE sent_as = ?')
    .pluck();
  const insert = database.prepare(
    `INSERT INTO voiceprints (user_id, display_name, subject, created_at, updated_at)
     VALUES (@userId, @displayName, @subject, @now, @now)`,
  );
  const insertSample = database.prepare(
    `INSERT INTO voice_samples (voiceprint_id, label, object_key, sample_rate, quality, sent_as, moment_id, speaker_id)
     VALUES (@voiceprintId, @label, @objectKey, @sampleRate, @quality, @sentAs, @momentId, @speakerId)`,
  );
  const touch = database.prepare('UPDATE voiceprints SET updated_at = ? WHERE id = ?');
  const setSubject = database.prepare('UPDATE voiceprints SET subject = ?, updated_at = ? WHERE id = ?');
  const objectKeys = database
    .prepare<[number], string | null>('SELECT object_key FROM voice_samples WHERE voiceprint_id = ?')
    .pluck();
  const isKept = database.prepare('SELECT 1 FROM voice_samples WHERE object_key = ?');
  const samplesOf = database.prepare<[number], SampleRow>(
    `SELECT id, object_key, sample_rate, moment_id, speaker_id, voice
     FROM voice_samples WHERE voiceprint_id = ?`,
  );
  const namedIn = database.prepare<[number], NamedSpeaker>(
    `SELECT speaker_id, CAST(voiceprints.id AS TEXT) AS feature_id, display_name, subject
     FROM voice_samples JOIN voiceprints ON voiceprints.id = voiceprint_id WHERE moment_id = ?`,
  );
  const keepVoice = database.prepare('UPDATE voice_samples SET voice = ? WHERE id = ?');
  const leaveMoment = database.prepare(
    'UPDATE voice_samples SET moment_id = NULL, speaker_id = NULL WHERE moment_id = ?',
  );
  const remove = database.prepare('DELETE FROM voiceprints WHERE id = ?');

  let tellNamed: Parameters<Voiceprints['onNamed']>[0] = () => {};

  function get(userId: number, id: string | number): VoiceprintRow {
    const row = byId.get(userId, id);
    if (!row) throw new Failure('notFound', 'VOICEPRINT_NOT_FOUND', 'This voiceprint does not exist.');
    return row;
  }

  function create(userId: number, displayName: string, subject: SpeakerSubject): number {
    if (!displayName.trim())
      throw new Failure('invalid', 'VOICEPRINT_NAME_MISSING', 'Enter a name for this voice.');
    const row = { userId, displayName: displayName.trim(), subject, now: Date.now() };
    return Number(insert.run(row).lastInsertRowid);
  }

  const noSample = { label: '', objectKey: null, sampleRate: null, quality: null, sentAs: null };
  const notHeard = { momentId: null, speakerId: null };

  const keepSample = database.transaction(
    (userId: number, request: RegisterVoiceprintRequest, sample: object, sentAs: string | null) => {
      const { mergeIntoFeatureId, displayName, subject, sampleLabel: label } = request;
      const voiceprintId = mergeIntoFeatureId
        ? get(userId, mergeIntoFeatureId).id
        : create(userId, displayName, subject);
      insertSample.run({ ...noSample, ...notHeard, ...sample, voiceprintId, label, sentAs });
      touch.run(Date.now(), voiceprintId);
      return voiceprintId;
    },
  );

  routes.route(
    'GET /voiceprints',
    { request: ListVoiceprintsRequestSchema, response: ListVoiceprintsResponseSchema },
    ({ caller }) => ({ voiceprints: ofUser.all(caller.userId).map(toMessage) }),
  );

  routes.asyncRoute(
    'POST /voiceprints',
    {
      request: RegisterVoiceprintRequestSchema,
      response: RegisterVoiceprintResponseSchema,
      bodyLimit: registerBodyLimitBytes,
    },
    async ({ request, caller: { userId } }) => {
      const sentAs = request.idempotencyKey ? `${userId} ${request.idempotencyKey}` : null;
      const earlier = () => (sentAs ? bySentKey.get(sentAs) : undefined);
      const answer = (id: number) => ({ voiceprint: toMessage(get(userId, id)) });
      const kept = earlier();
      if (kept) return answer(kept);

      if (request.mergeIntoFeatureId) get(userId, request.mergeIntoFeatureId);
      if (request.source.case !== 'audioSample')
        throw new Failure('invalid', 'VOICEPRINT_SAMPLE_MISSING', 'A voiceprint needs a recorded sample.');
      const { audio, sampleRate } = request.source.value;
      const quality = measureVoice(request.source.value);
      const objectKey = `voiceprints/${userId}-${randomBytes(8).toString('hex')}`;
      await objects.write(objectKey, 'application/octet-stream', audio);
      try {
        // Sent again while this one was being written?
        return answer(earlier() ?? keepSample(userId, request, { objectKey, sampleRate, quality }, sentAs));
      } finally {
        if (!isKept.get(objectKey)) objects.remove(objectKey);
      }
    },
  );

  routes.route(
    'PUT /voiceprints/{feature_id}/subject',
    { request: SetVoiceprintSubjectRequestSchema, response: SetVoiceprintSubjectResponseSchema },
    ({ request: { featureId, subject }, caller: { userId } }) => {
      const { id } = get(userId, featureId);
      setSubject.run(subject, Date.now(), id);
      return { voiceprint: toMessage(get(userId, id)) };
    },
  );

  routes.route(
    'DELETE /voiceprints/{feature_id}',
    { request: DeleteVoiceprintRequestSchema, response: DeleteVoiceprintResponseSchema },
    ({ request: { featureId }, caller: { userId } }) => {
      const row = get(userId, featureId);
      const samples = objectKeys.all(row.id).filter((key) => key !== null);
      // A voice belongs to its owner: nothing of it stays behind.
      remove.run(row.id);
      for (const key of samples) objects.remove(key);
      return { voiceprint: { ...toMessage(row), status: VoiceprintStatus.DELETED } };
    },
  );

  const stopping = new AbortController();
  server.addHook('preClose', async () => stopping.abort(new Error('The service ends.')));

  /** In the recording of a moment. */
  async function voicesOfSpeaker(momentId: number, speakerId: string): Promise<Voice[]> {
    const recording = moments.recordingOf(momentId);
    if (!recording) return [];
    let speechMs = 0;
    const lines = (runs.transcripts.whole(momentId)?.segments ?? [])
      .filter(({ speaker }) => speaker?.speakerId === speakerId)
      .map(({ startMs, durationMs = 0n }) => ({ startMs: Number(startMs), durationMs: Number(durationMs) }))
      .filter(({ durationMs }) => (speechMs += durationMs) - durationMs < enoughSpeechMs);
    return (await voicesIn(objects.fileOf(recording.objectKey), lines, stopping.signal)).flat();
  }

  async function describe({ id, objectKey, sampleRate, momentId, speakerId }: SampleRow): Promise<Voice[]> {
    let voices: Voice[] = [];
    if (objectKey && sampleRate)
      voices = voicesOf(toSamples(pcmReader(sampleRate)(fs.readFileSync(objects.fileOf(objectKey)))));
    else if (momentId && speakerId)
      voices = await voicesOfSpeaker(momentId, speakerId).catch((error: unknown) => {
        if (error instanceof SoundUnreadable) return [];
        throw error;
      });
    if (voices.length === 0) return [];
    const voice = sumOf(voices);
    keepVoice.run(packVoices([voice]), id);
    return [voice];
  }

  /** By the ids of their samples. */
  const beingDescribed = new Map<number, Promise<Voice[]>>();

  /** Described when it is needed first. Empty where there is no sound that can be read. */
  function voiceOf(sample: SampleRow): Promise<Voice[]> | Voice[] {
    if (sample.voice) return unpackVoices(sample.voice);
    const described =
      beingDescribed.get(sample.id) ?? describe(sample).finally(() => beingDescribed.delete(sample.id));
    beingDescribed.set(sample.id, described);
    return described;
  }

  async function knownTo(userId: number): Promise<KnownVoice[]> {
    const known: KnownVoice[] = [];
    for (const { id, displayName, subject } of ofUser.all(userId)) {
      const samples: Voice[] = [];
      for (const sample of samplesOf.all(id)) samples.push(...(await voiceOf(sample)));
      known.push({ featureId: String(id), displayName, subject, samples });
    }
    return known;
  }

  /** Right away, before the recording can be deleted; nobody waits for it. */
  function describeNamed(userId: number): void {
    knownTo(userId).catch((error: unknown) => {
      if (!stopping.signal.aborted) toFailure(error, 'A voice was not described');
    });
  }

  return {
    knownTo,
    namedIn: (momentId) => namedIn.all(momentId),
    forget: (momentId) => void leaveMoment.run(momentId),
    findNamed(userId, displayName) {
      const row = ofUser.all(userId).find((one) => one.displayName === displayName);
      return row && String(row.id);
    },
    addHeard(userId, { displayName, subject, heard, mergeInto }) {
      const id = mergeInto ? get(userId, mergeInto).id : create(userId, displayName, subject);
      for (const speaker of heard) insertSample.run({ ...noSample, ...speaker, voiceprintId: id });
      touch.run(Date.now(), id);
      const voiceprint = get(userId, id);
      const named = {
        featureId: String(id),
        displayName: voiceprint.displayName,
        subject: voiceprint.subject,
      };
      for (const { momentId, speakerId } of heard) tellNamed(momentId, { ...named, speakerId });
      // Once this is stored.
      queueMicrotask(() => describeNamed(userId));
      return toMessage(voiceprint);
    },
    onNamed: (handler) => void (tellNamed = handler),
  };
}

function toMessage(row: VoiceprintRow) {
  return {
    featureId: String(row.id),
    displayName: row.displayName,
    subject: row.subject,
    sampleLabel: row.sampleLabel ?? '',
    sampleCount: row.sampleCount,
    qualityScore: row.quality ?? 0,
    status: VoiceprintStatus.ACTIVE,
    createdAt: timestampFromMs(row.createdAt),
    updatedAt: timestampFromMs(row.updatedAt),
  };
}
