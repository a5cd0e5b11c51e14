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
import type { Service } from '../pieces';
import { pcmReader, toSamples } from '../speech/pcm';
import { packVoices, sumOf, unpackVoices, voicesOf, type Voice } from '../speech/voiceTraits';
import { measureVoice } from './voiceSample';

/** The recorder stops at 4.5 MiB; base64 makes a third more of it. */
const registerBodyLimitBytes = 7 * 1024 * 1024;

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

/** A speaker of a moment, in case the user names the voice later. */
export interface SpeakerVoice {
  speakerId: string;
  voice: Voice;
}

export interface Voiceprints {
  knownTo(userId: number): KnownVoice[];
  /** In place of those that the moment had. */
  keepSpeakers(momentId: number, speakers: readonly SpeakerVoice[]): void;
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
  /** The moment is gone, and its sound with it. Of the voices, those stay that the user has named. */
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
  voice: Buffer | null;
}

export function addVoiceprints({ database, objects, routes }: Service): Voiceprints {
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
    `SELECT id, object_key, sample_rate, coalesce(voice_samples.voice, speaker_voices.voice) AS voice
     FROM voice_samples LEFT JOIN speaker_voices USING (moment_id, speaker_id) WHERE voiceprint_id = ?`,
  );
  const namedIn = database.prepare<[number], NamedSpeaker>(
    `SELECT speaker_id, CAST(voiceprints.id AS TEXT) AS feature_id, display_name, subject
     FROM voice_samples JOIN voiceprints ON voiceprints.id = voiceprint_id WHERE moment_id = ?`,
  );
  const keepVoice = database.prepare('UPDATE voice_samples SET voice = ? WHERE id = ?');
  const keepSpeaker = database.prepare('INSERT INTO speaker_voices VALUES (?, ?, ?)');
  /** The user has named the voice so that it is known from then on, whatever becomes of the recording. */
  const keepNamed = database.prepare(
    `UPDATE voice_samples SET voice = speaker_voices.voice, moment_id = NULL, speaker_id = NULL FROM speaker_voices
     WHERE voice_samples.moment_id = ? AND speaker_voices.moment_id = voice_samples.moment_id
       AND speaker_voices.speaker_id = voice_samples.speaker_id`,
  );
  const removeSpeakers = database.prepare('DELETE FROM speaker_voices WHERE moment_id = ?');
  const removeHeard = database.prepare('DELETE FROM voice_samples WHERE moment_id = ?');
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

  /** Described when it is needed first. Nothing for a speaker of whom only the name is known. */
  function voiceOf({ id, objectKey, sampleRate, voice }: SampleRow): Voice | undefined {
    if (voice) return unpackVoices(voice)[0];
    if (!objectKey || !sampleRate) return undefined;
    const pcm = pcmReader(sampleRate)(fs.readFileSync(objects.fileOf(objectKey)));
    const described = sumOf(voicesOf(toSamples(pcm)));
    keepVoice.run(packVoices([described]), id);
    return described;
  }

  return {
    knownTo: (userId) =>
      ofUser.all(userId).map(({ id, displayName, subject }) => ({
        featureId: String(id),
        displayName,
        subject,
        samples: samplesOf.all(id).flatMap((sample) => voiceOf(sample) ?? []),
      })),
    keepSpeakers(momentId, speakers) {
      removeSpeakers.run(momentId);
      for (const { speakerId, voice } of speakers) keepSpeaker.run(momentId, speakerId, packVoices([voice]));
    },
    namedIn: (momentId) => namedIn.all(momentId),
    forget(momentId) {
      keepNamed.run(momentId);
      removeHeard.run(momentId);
      removeSpeakers.run(momentId);
    },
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
