// The sessions of conferences as they are stored: in the order of the schedule, and written as the client reads them.
import { fromBinary, toBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampMs } from '@bufbuild/protobuf/wkt';
import { randomBytes } from 'node:crypto';
import type { CursorPageRequest } from '../../src/schema/gen/common/v1/common_pb';
import {
  ConferenceSessionInputSchema,
  ConferenceSessionStatus,
  ConferenceStatus,
  type ConferenceSessionInput,
  type ConferenceSessionPageSchema,
  type ConferenceSessionSchema,
  type ConferenceSpeaker,
} from '../../src/schema/gen/parlevo/v1/conference_pb';
import type { Database } from '../core/database';
import { Failure } from '../core/errors';
import { checkEtag, newEtag } from '../core/etags';
import { cursorPageByNumbers } from '../core/paging';
import type { Reader } from './conferenceStore';
import { checkPeriod } from './period';

export interface SessionRow {
  id: number;
  conferenceId: number;
  published: number;
  /** Published and not cancelled. */
  public: number;
  startsAt: number;
  /** Holds the recording and the minutes; the latest ones, where the talk was broken off and gone on with. */
  momentId: number | null;
  /** That recording is still being made. */
  live: number;
  etag: string;
  /** What the organiser writes about it, as a message. */
  details: Buffer;
}

/** A reload or a lost connection isn't the end of a talk yet. */
const breakMs = 60_000;

export type SessionStore = ReturnType<typeof createSessionStore>;

export function createSessionStore(database: Database) {
  const sessions = `(SELECT *,
    EXISTS (SELECT 1 FROM running_recordings WHERE moment_id = conference_sessions.moment_id) AS live
    FROM conference_sessions)`;
  const byId = database.prepare<[bigint | number | string], SessionRow>(
    `SELECT * FROM ${sessions} WHERE id = ?`,
  );
  const ofMoment = database.prepare<[number], SessionRow>(`SELECT * FROM ${sessions} WHERE moment_id = ?`);
  const detailsShowing = database
    .prepare<[object], Buffer>(
      `SELECT details FROM conference_sessions WHERE moment_id = @momentId
         OR id IN (SELECT session_id FROM earlier_recordings WHERE moment_id = @momentId)`,
    )
    .pluck();
  const othersOf = database
    .prepare<[number, number], Buffer>(
      'SELECT details FROM conference_sessions WHERE conference_id = ? AND id <> ?',
    )
    .pluck();
  const inOrder = database.prepare<[object], SessionRow>(
    `SELECT * FROM ${sessions}
     WHERE conference_id = @conferenceId AND public >= @public AND (starts_at, id) > (@startsAt, @id)
     ORDER BY starts_at, id LIMIT @limit`,
  );
  const publicVersion = database
    .prepare<[number], string>(
      `SELECT group_concat(etag || live) FROM ${sessions} WHERE conference_id = ? AND public`,
    )
    .pluck();
  const hiddenOfOthers = database.prepare<[object], SessionRow>(
    `SELECT held.* FROM ${sessions} AS held
     JOIN conferences ON conferences.id = conference_id JOIN moments ON moments.id = moment_id
     WHERE conference_id = @conferenceId AND user_id <> @organiserId
       AND NOT (public AND conferences.status = ${ConferenceStatus.PUBLISHED})`,
  );
  const publicMoment = database
    .prepare<[number], number | null>(
      `SELECT moment_id FROM conference_sessions JOIN conferences ON conferences.id = conference_id
     WHERE conference_sessions.id = ? AND public AND status = ${ConferenceStatus.PUBLISHED}`,
    )
    .pluck();
  const insert = database.prepare(
    `INSERT INTO conference_sessions (conference_id, starts_at, cancelled, etag, details)
     VALUES (@conferenceId, @startsAt, @cancelled, @etag, @details)`,
  );
  const update = database.prepare(
    `UPDATE conference_sessions SET starts_at = @startsAt, cancelled = @cancelled, etag = @etag, details = @details
     WHERE id = @id`,
  );
  const setPublished = database.prepare(
    'UPDATE conference_sessions SET published = ?, etag = ? WHERE id = ?',
  );
  const earlier = database
    .prepare<[number], number>(
      `SELECT moment_id FROM earlier_recordings JOIN moments ON id = moment_id
       WHERE session_id = ? ORDER BY occurred_at, id`,
    )
    .pluck();
  const addEarlier = database.prepare('INSERT INTO earlier_recordings VALUES (?, ?)');
  const removeEarlier = database.prepare('DELETE FROM earlier_recordings WHERE session_id = ?');
  const isRunning = database.prepare<[number]>('SELECT 1 FROM running_recordings WHERE moment_id = ?');
  /** Running recordings without a recorder, and since when: its page was closed, or is offline. */
  const abandoned = new Map(
    database
      .prepare<[], number>('SELECT moment_id FROM running_recordings')
      .pluck()
      .all()
      .map((momentId) => [momentId, Date.now()]),
  );
  const isLeft = (momentId: number, ms: number) => Date.now() - (abandoned.get(momentId) ?? Infinity) >= ms;
  const setMoment = database.prepare('UPDATE conference_sessions SET moment_id = ?, etag = ? WHERE id = ?');
  const remove = database.prepare('DELETE FROM conference_sessions WHERE id = ?');

  /** The same person has the same id in all sessions of the conference, also when entered anew. */
  function withIds(speakers: ConferenceSpeaker[], conferenceId: number, sessionId: number) {
    const others = othersOf.all(conferenceId, sessionId).flatMap((details) => read(details).speakers);
    return speakers.map((speaker) => {
      const isCalledAlike = ({ name }: ConferenceSpeaker) => name.trim() === speaker.name.trim();
      const same = others.find(
        (other) => isCalledAlike(other) && other.affiliation.trim() === speaker.affiliation.trim(),
      );
      // Somebody steps in, and was typed over a speaker who is still to be heard in another session.
      const isReplacement = others.some(
        (other) => other.speakerId === speaker.speakerId && !isCalledAlike(other),
      );
      const ownId = isReplacement ? '' : speaker.speakerId;
      return { ...speaker, speakerId: same?.speakerId || ownId || randomBytes(9).toString('base64url') };
    });
  }

  /** @param sessionId 0 for a new one */
  function columnsOf(input: ConferenceSessionInput | undefined, conferenceId: number, sessionId = 0) {
    if (!input?.title.trim() || !input.startsAt)
      throw new Failure('invalid', 'CONFERENCE_SESSION_INCOMPLETE', 'Enter a title and a start time.');
    checkPeriod(input.startsAt, input.endsAt);
    const speakers = withIds(input.speakers, conferenceId, sessionId);
    return {
      startsAt: timestampMs(input.startsAt),
      cancelled: input.status === ConferenceSessionStatus.CANCELLED ? 1 : 0,
      etag: newEtag(),
      details: toBinary(ConferenceSessionInputSchema, { ...input, speakers }),
    };
  }

  const store = {
    /** Raises "notFound", also for visitors of a session that isn't public. */
    get(conferenceId: number, id: bigint | number | string, reader: Reader): SessionRow {
      const row = byId.get(id);
      if (row?.conferenceId !== conferenceId || (reader === 'visitor' && !row.public))
        throw new Failure('notFound', 'CONFERENCE_SESSION_NOT_FOUND', 'This session does not exist.');
      return row;
    },
    /** Changes with whatever visitors see of the schedule. */
    publicVersion(conferenceId: number): string {
      const left = [...abandoned.keys()].filter((momentId) => isLeft(momentId, breakMs));
      return [publicVersion.get(conferenceId), ...left].join(' ');
    },
    /** Undefined unless both the session and its conference are public. */
    publicMoment: (id: number) => publicMoment.get(id),
    ofMoment: (momentId: number) => ofMoment.all(momentId),
    /** Names the session whose minutes come from this moment, wholly or in part. */
    titleShowing(momentId: number): string | undefined {
      const details = detailsShowing.get({ momentId });
      return details && read(details).title;
    },
    /** Those that aren't public and hold a recording of somebody else than this organiser. */
    hiddenOfOthers: (conferenceId: number, organiserId: number) =>
      hiddenOfOthers.all({ conferenceId, organiserId }),
    page(
      conferenceId: number,
      reader: Reader,
      page?: CursorPageRequest,
    ): MessageInitShape<typeof ConferenceSessionPageSchema> {
      const { rows, pageInfo } = cursorPageByNumbers(
        page,
        (limit, [startsAt = 0, id = 0]) =>
          inOrder.all({ conferenceId, public: reader === 'visitor' ? 1 : 0, startsAt, id, limit }),
        ({ startsAt, id }) => [startsAt, id],
      );
      const waitsMs = reader === 'visitor' ? breakMs : 0;
      return { sessions: rows.map((row) => store.toMessage(row, waitsMs)), pageInfo };
    },
    add(conferenceId: number, input: ConferenceSessionInput | undefined): SessionRow {
      const { lastInsertRowid } = insert.run({ ...columnsOf(input, conferenceId), conferenceId });
      return byId.get(lastInsertRowid)!;
    },
    replace({ id, conferenceId }: SessionRow, input: ConferenceSessionInput | undefined): SessionRow {
      update.run({ ...columnsOf(input, conferenceId, id), id });
      return byId.get(id)!;
    },
    setPublished({ id }: SessionRow, published: boolean): SessionRow {
      setPublished.run(published ? 1 : 0, newEtag(), id);
      return byId.get(id)!;
    },
    /** @param earlier what the talk began with, if it was broken off */
    setMoment({ id }: SessionRow, momentId: number | null, earlier: readonly number[] = []): SessionRow {
      removeEarlier.run(id);
      for (const one of earlier) addEarlier.run(id, one);
      setMoment.run(momentId, newEtag(), id);
      return byId.get(id)!;
    },
    /** All that it has, in the order of the talk. */
    recordingsOf: ({ id, momentId }: SessionRow) => (momentId === null ? [] : [...earlier.all(id), momentId]),
    /** Its end has not come yet. */
    isRunning: (momentId: number) => isRunning.get(momentId) !== undefined,
    abandoned,
    isRecorded: (momentId: number) => store.isRunning(momentId) && !abandoned.has(momentId),
    remove: ({ id }: SessionRow) => void remove.run(id),
    checkEtag: (expected: string, { etag }: SessionRow) =>
      checkEtag(expected, etag, 'CONFERENCE_SESSION_ETAG_MISMATCH'),
    /** What its organiser has written about it. */
    detailsOf: ({ details }: SessionRow) => read(details),
    /** @param waitsMs how long it stays live without a recorder. Its organiser can go on at once. */
    toMessage(row: SessionRow, waitsMs = 0): MessageInitShape<typeof ConferenceSessionSchema> {
      const { $typeName: _type, ...details } = read(row.details);
      return {
        ...details,
        sessionId: BigInt(row.id),
        conferenceId: BigInt(row.conferenceId),
        published: row.published === 1,
        live: row.live === 1 && !isLeft(row.momentId!, waitsMs),
        hasMinutes: row.momentId !== null,
        etag: row.etag,
      };
    },
  };
  return store;
}

function read(details: Buffer): ConferenceSessionInput {
  return fromBinary(ConferenceSessionInputSchema, details);
}
