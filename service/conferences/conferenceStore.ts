// Conferences as they are stored: found, listed, changed, and written as the client reads them.
import { create, fromBinary, toBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs, timestampMs } from '@bufbuild/protobuf/wkt';
import { isPrivateAddress } from '../../src/core/conference/organiserName';
import { isConferenceSlug } from '../../src/core/conference/slug';
import type { CursorPageRequest } from '../../src/schema/gen/common/v1/common_pb';
import {
  ConferenceSchema,
  ConferenceStatus,
  type Conference,
} from '../../src/schema/gen/parlevo/v1/conference_pb';
import type { Database } from '../core/database';
import { Failure } from '../core/errors';
import { checkEtag, newEtag } from '../core/etags';
import { cursorPageByNumbers } from '../core/paging';
import { checkPeriod } from './period';

/**
 * The two counts and the two starts are no columns of the table; the subquery that the read
 * statements share works them out at each read.
 */
export interface ConferenceRow {
  id: number;
  slug: string;
  organizerId: number;
  status: ConferenceStatus;
  etag: string;
  createdAt: number;
  updatedAt: number;
  /** What people write about it, as a message; the fields that have a column are empty there. */
  details: Buffer;
  sessionCount: number;
  publicSessionCount: number;
  /** Of the public sessions, which tell when a conference without dates is. */
  firstStart: number | null;
  lastStart: number | null;
}

/** Whoever changes a conference gives all of this; what is left out is empty then. */
export type ConferenceChange = Pick<
  Conference,
  | 'slug'
  | 'name'
  | 'description'
  | 'coverImageUrl'
  | 'websiteUrl'
  | 'location'
  | 'timeZone'
  | 'startsOn'
  | 'endsOn'
  | 'organizerDisplayName'
> & { status?: ConferenceStatus; organizerUserId: bigint };

/** Visitors know nothing of sessions that aren't public. */
export type Reader = 'visitor' | 'organiser';

export type ConferenceStore = ReturnType<typeof createConferenceStore>;

/** "Last day" may mean its first minute, and somewhere on earth it ends later still. */
const lastDayMs = 2 * 24 * 60 * 60 * 1000;
/** After every date that a message can hold. */
const noDateMs = 3e14;

export function createConferenceStore(database: Database) {
  // Stands in for the table in the four statements that read, so their rows carry current counts.
  // With no public session, min and max give null while the counts give 0.
  const conferences = `(SELECT *,
    (SELECT count(*) FROM conference_sessions WHERE conference_id = conferences.id) AS session_count,
    (SELECT count(*) FROM conference_sessions WHERE conference_id = conferences.id AND public)
      AS public_session_count,
    (SELECT min(starts_at) FROM conference_sessions WHERE conference_id = conferences.id AND public) AS first_start,
    (SELECT max(starts_at) FROM conference_sessions WHERE conference_id = conferences.id AND public) AS last_start
    FROM conferences)`;
  const byId = database.prepare<[bigint | number | string], ConferenceRow>(
    `SELECT * FROM ${conferences} WHERE id = ?`,
  );
  const bySlug = database.prepare<[string], ConferenceRow>(`SELECT * FROM ${conferences} WHERE slug = ?`);
  // Organiser 0 stands for everybody, as 0 IN (0, 7) holds, while 5 IN (0, 7) doesn't. A "before"
  // of 0 starts at the top.
  const newestFirst = database.prepare<[object], ConferenceRow>(
    `SELECT * FROM ${conferences} WHERE @organizerId IN (0, organizer_id) AND (@before = 0 OR id < @before)
     ORDER BY id DESC LIMIT @limit`,
  );
  // A stored date wins; without one, the first public session counts, and without that the date
  // stays at 3e14.
  const firstDay = `iif(first_day = ${noDateMs}, ifnull(first_start, first_day), first_day)`;
  // This asks for first_day too, so that both ends come from the same source: the stored dates or
  // the sessions.
  const lastDay = `iif(first_day = ${noDateMs}, ifnull(last_start, last_day), last_day)`;
  // What goes on or comes next, then what has no date yet, then what is over, the latest first.
  const nextFirst = database.prepare<[object], ConferenceRow & { place: number }>(
    `SELECT * FROM (
       SELECT *, iif(${lastDay} > @now - ${lastDayMs}, ${firstDay}, ${2 * noDateMs} - ${firstDay}) AS place
       FROM ${conferences} WHERE status = ${ConferenceStatus.PUBLISHED}
     ) WHERE (place, id) > (@place, @id) ORDER BY place, id LIMIT @limit`,
  );
  const insert = database.prepare(
    `INSERT INTO conferences (slug, organizer_id, status, first_day, last_day, etag, created_at, updated_at, details)
     VALUES (@slug, @organizerId, @status, @firstDay, @lastDay, @etag, @now, @now, @details)`,
  );
  // Leaves created_at as it was, but overwrites the other columns, so the caller has to supply
  // them all.
  const update = database.prepare(
    `UPDATE conferences SET slug = @slug, organizer_id = @organizerId, status = @status, first_day = @firstDay,
       last_day = @lastDay, etag = @etag, updated_at = @now, details = @details WHERE id = @id`,
  );

  // Checks a change and turns it into the values that insert and update bind. It throws before
  // anything is written. A new conference has no id yet.
  function columnsOf(change: ConferenceChange, id?: number) {
    const { slug, organizerUserId, status, name, description, coverImageUrl, websiteUrl, location } = change;
    const { timeZone, startsOn, endsOn, organizerDisplayName } = change;
    if (!name.trim())
      throw new Failure('invalid', 'CONFERENCE_NAME_MISSING', 'Enter a name for the conference.');
    checkPeriod(startsOn, endsOn);
    if (!isConferenceSlug(slug))
      throw new Failure(
        'invalid',
        'CONFERENCE_SLUG_INVALID',
        'Use lowercase letters, digits and single hyphens, with at least one letter.',
      );
    // A free slug falls back to the id itself and passes, as does the conference's own. If
    // conference 4 holds it, 4 differs from 9 and also from the undefined id of a new one.
    if ((bySlug.get(slug)?.id ?? id) !== id)
      throw new Failure(
        'alreadyExists',
        'CONFERENCE_SLUG_TAKEN',
        'Another conference already uses this address.',
      );
    if (isPrivateAddress(organizerDisplayName))
      throw new Failure(
        'invalid',
        'CONFERENCE_ORGANIZER_NAME_PRIVATE',
        'Everyone can read who organizes the conference. Enter a name, not a phone number or an email address.',
      );
    // A missing start becomes a number, not null, so that the sort in SQL can compare and subtract
    // it.
    const firstDay = startsOn ? timestampMs(startsOn) : noDateMs;
    // The dates go both in here and into first_day and last_day: toMessage reads them from the
    // message, the sort from the columns. They have to be written together.
    const details = create(ConferenceSchema, {
      name,
      description,
      coverImageUrl,
      websiteUrl,
      location,
      timeZone,
      startsOn,
      endsOn,
      organizerDisplayName,
    });
    // A status that is missing or zero makes a draft, even of a published conference. A lone start
    // counts as the last day too, and the new etag makes earlier copies outdated.
    return {
      slug,
      organizerId: organizerUserId,
      status: status || ConferenceStatus.DRAFT,
      firstDay,
      lastDay: endsOn ? timestampMs(endsOn) : firstDay,
      etag: newEtag(),
      now: Date.now(),
      details: toBinary(ConferenceSchema, details),
    };
  }

  const store = {
    /** Raises "notFound", as all that name one conference do. */
    get: (id: bigint | number) => found(byId.get(id)),
    /** Visitors may name a conference by its number too, which no slug can be, and type capitals from a poster. */
    published(slugOrId: string): ConferenceRow {
      const row = /^\d+$/.test(slugOrId) ? byId.get(BigInt(slugOrId)) : bySlug.get(slugOrId.toLowerCase());
      // A draft raises the same error as a number nobody has, so the answer doesn't tell that it
      // exists.
      return found(row?.status === ConferenceStatus.PUBLISHED ? row : undefined);
    },
    organisedBy(userId: number, id: bigint): ConferenceRow {
      const row = byId.get(id);
      return found(row?.organizerId === userId ? row : undefined);
    },
    // The cursor holds place and id, since undated conferences share the place 3e14 and only the
    // id tells them apart. What is over sorts behind them: a start at 1.7e12 gives 6e14 - 1.7e12 =
    // 5.983e14, and a later start gives less.
    publishedPage: (page: CursorPageRequest | undefined) =>
      cursorPageByNumbers(
        page,
        (limit, [place = 0, id = 0]) => nextFirst.all({ place, id, limit, now: Date.now() }),
        ({ place, id }) => [place, id],
      ),
    /** The newest first; without an organiser, those of all. */
    page: (page: CursorPageRequest | undefined, organizerId = 0) =>
      cursorPageByNumbers(
        page,
        (limit, [before = 0]) => newestFirst.all({ organizerId, before, limit }),
        ({ id }) => [id],
      ),
    // Reads the row back, because the counts and the starts come from the query and not from the
    // insert.
    add(change: ConferenceChange): ConferenceRow {
      const { lastInsertRowid } = insert.run(columnsOf(change));
      return store.get(lastInsertRowid);
    },
    // The etag is compared with the row handed in, and the UPDATE itself looks at the id alone, so
    // "current" should be freshly read. Who may change it is for the caller to settle, for
    // instance through organisedBy.
    change(current: ConferenceRow, change: ConferenceChange, expectedEtag: string): ConferenceRow {
      checkEtag(expectedEtag, current.etag, 'CONFERENCE_ETAG_MISMATCH');
      update.run({ ...columnsOf(change, current.id), id: current.id });
      return store.get(current.id);
    },
    // The columns are spread after the details, or the empty slug and status of the stored message
    // would win. Dates taken from sessions go to visitors alone: an organiser who sends the
    // message back would otherwise store them as the conference's own.
    toMessage(row: ConferenceRow, reader: Reader): MessageInitShape<typeof ConferenceSchema> {
      const details = fromBinary(ConferenceSchema, row.details);
      const { organizerDisplayName } = details;
      return {
        ...details,
        // Some were stored before they were refused.
        organizerDisplayName: isPrivateAddress(organizerDisplayName) ? '' : organizerDisplayName,
        conferenceId: BigInt(row.id),
        slug: row.slug,
        status: row.status,
        ...(reader === 'visitor' && !details.startsOn && datesOfSessions(row)),
        sessionCount: reader === 'visitor' ? row.publicSessionCount : row.sessionCount,
        createdAt: timestampFromMs(row.createdAt),
        updatedAt: timestampFromMs(row.updatedAt),
        etag: row.etag,
      };
    },
  };
  return store;
}

/**
 * The end is the start of the last public session, not the time it finishes. Spreading the
 * undefined of a conference without such sessions adds nothing.
 */
function datesOfSessions({ firstStart, lastStart }: ConferenceRow) {
  if (firstStart === null || lastStart === null) return undefined;
  return { startsOn: timestampFromMs(firstStart), endsOn: timestampFromMs(lastStart) };
}

function found(row: ConferenceRow | undefined): ConferenceRow {
  if (!row) throw new Failure('notFound', 'CONFERENCE_NOT_FOUND', 'This conference does not exist.');
  return row;
}
