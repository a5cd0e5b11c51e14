/*
 * Builds one large conference that is going on now and three small ones of a single day each,
 * through calls like those of real users. The administrator's client creates a conference and sets
 * its status; the organiser's client adds the sessions, publishes them and attaches moments. Each
 * change sends back the etag from the answer before it, so the calls must run one after the other.
 * The moments have to exist already, since only their ids are passed in. Times are counted from
 * the calendar's present, in the time zone of the programme.
 */
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import {
  AdminCreateConferenceResponseSchema,
  AdminUpdateConferenceResponseSchema,
  ConferenceSessionSchema,
  ConferenceSessionStatus,
  ConferenceStatus,
  type ConferenceSession,
} from '../../src/schema/gen/parlevo/v1/conference_pb';
import { startLiveSummary } from '../minutes/liveSummary';
import type { PreparedService } from '../service';
import { calendarAround, type Calendar } from './calendar';
import type { Client } from './calls';
import * as programme from './content/conferences';
import type { Session } from './content/conferences';
import { liveFromTheRidge } from './content/talks';

interface Parts {
  /** As the organiser. */
  call: Client;
  administrator: Client;
  /**
   * Becomes the organiser of each conference, and should be the user behind the organiser's
   * client.
   */
  userId: number;
  calendar: Calendar;
  moments: { keynote: number; oldRoadsTalk: number; tidesLecture: number; live: number };
}

/**
 * One place in the programme. Whether a session counts as over depends on endsAt alone.
 */
interface Slot {
  startsAt: Date;
  endsAt: Date;
  room: string;
}

/**
 * Goes into the request as it is; optional fields that are left out are not sent.
 */
interface About {
  slug: string;
  name: string;
  description?: string;
  location?: string;
  websiteUrl?: string;
}

const minuteMs = 60_000;

const { timeZone } = programme;

export async function fillConferences(
  { areas }: PreparedService,
  { call, administrator, userId, calendar: { now }, moments }: Parts,
) {
  // Only the present is taken from the calendar passed in. Its own clock times may belong to
  // another zone, so a new one is made for the conference.
  const { at } = calendarAround(now, timeZone);
  // Noon keeps the date the same even when it is read in a zone some hours away.
  const day = (days: number) => timestampFromDate(at(days, '12:00'));

  async function addConference(about: About, firstDay: number, lastDay: number, status: ConferenceStatus) {
    const given = {
      ...about,
      timeZone,
      startsOn: day(firstDay),
      endsOn: day(lastDay),
      organizerUserId: BigInt(userId),
      organizerDisplayName: 'Atlantic Paths',
    };
    const created = await administrator('adminCreateConference', given, AdminCreateConferenceResponseSchema);
    // The second call needs both: the id to find the conference, the etag to show which state it
    // changes.
    const { conferenceId = 0n, etag } = created.conference?.conference ?? {};
    // The details go along again with the new status, so the update carries the whole conference.
    const change = { ...given, conferenceId, status, expectedEtag: etag };
    await administrator('adminUpdateConference', change, AdminUpdateConferenceResponseSchema);
    return conferenceId;
  }

  async function addSession(
    conferenceId: bigint,
    { title, speakers, track, description }: Session,
    { startsAt, endsAt, room }: Slot,
    { published = true, status }: { published?: boolean; status?: ConferenceSessionStatus } = {},
  ): Promise<ConferenceSession> {
    // A session that is still running is not over and gets SCHEDULED, unless the caller names a
    // status.
    const isOver = endsAt < now;
    const usualStatus = isOver ? ConferenceSessionStatus.ENDED : ConferenceSessionStatus.SCHEDULED;
    const session = await call(
      'createConferenceSession',
      {
        conferenceId,
        session: {
          title,
          description,
          track,
          room,
          speakers,
          startsAt: timestampFromDate(startsAt),
          endsAt: timestampFromDate(endsAt),
          timeZone,
          status: status ?? usualStatus,
        },
      },
      ConferenceSessionSchema,
    );
    // A draft stops here. Publishing is a second call, with the etag that creation has just
    // returned.
    if (!published) return session;
    const { sessionId, etag: expectedEtag } = session;
    return call(
      'publishConferenceSession',
      { conferenceId, sessionId, published, expectedEtag },
      ConferenceSessionSchema,
    );
  }

  // Fills all rooms at one time before moving to the next: with three rooms, index 4 would be the
  // second start time in the second room. The index must stay below rooms times start times.
  function slotOn(days: number, index: number): Slot {
    const { rooms, startTimes, sessionMinutes } = programme;
    const startsAt = at(days, startTimes[Math.floor(index / rooms.length)]!);
    const endsAt = new Date(startsAt.getTime() + sessionMinutes * minuteMs);
    return { startsAt, endsAt, room: rooms[index % rooms.length]! };
  }

  /** What was said so far reaches the visitors as it would from a recording that goes on. */
  function broadcast(momentId: number, startedAt: Date): void {
    const { segments } = liveFromTheRidge;
    const { relay } = areas.conferences;
    relay(momentId, { case: 'sessionStarted', value: {} });
    for (const { text, speaker, segmentId, startMs, durationMs } of segments)
      relay(momentId, { case: 'asrFinal', value: { segmentId, text, speaker, startMs, durationMs } });
    // The summary is made from the same segments that were just relayed, so the two agree.
    const summary = startLiveSummary({ startedAt });
    summary.hear(segments);
    const notes = summary.whole();
    // If there is nothing to sum up yet, visitors get the transcript alone.
    if (!notes) return;
    const { revision, blocks } = notes;
    relay(momentId, { case: 'liveSummary', value: { revision, change: { case: 'blocks', value: blocks } } });
  }

  /* One call after the other, as a person would make them: the order is that of the programme. */
  const main = {
    slug: 'atlantic-paths',
    name: 'Atlantic Paths: maps for people on foot',
    description:
      'Four days about paths, maps and the people who get lost between them. In English and Chinese; the minutes of every talk appear here while it is given.\n\n四天的时间，谈路、谈地图，也谈在路上迷路的人。',
    location: 'Lisbon, Old Customs House',
    websiteUrl: 'https://atlantic-paths.example.org',
  };
  // Days count from today as 0. Four days run from -1 to 2, so the conference began yesterday and
  // has two days to come.
  const conferenceId = await addConference(main, -1, programme.days.length - 2, ConferenceStatus.PUBLISHED);
  // Sessions find their recordings by title, so these titles must equal those in the programme
  // letter for letter.
  const recorded = new Map([
    [programme.recordedTitles.keynote, moments.keynote],
    [programme.recordedTitles.oldRoadsTalk, moments.oldRoadsTalk],
    [programme.recordedTitles.tidesLecture, moments.tidesLecture],
  ]);
  for (const [dayIndex, sessions] of programme.days.entries())
    for (const [index, planned] of sessions.entries()) {
      // With six sessions in three rooms, the last day would publish indexes 0 to 2 and keep 3 to
      // 5 back. Its first session is cancelled, but published.
      const isLastDay = dayIndex === programme.days.length - 1;
      const { sessionId } = await addSession(conferenceId, planned, slotOn(dayIndex - 1, index), {
        // The end of the last day is still being planned.
        published: !isLastDay || index < sessions.length - programme.rooms.length,
        status: isLastDay && index === 0 ? ConferenceSessionStatus.CANCELLED : undefined,
      });
      const momentId = recorded.get(planned.title);
      if (momentId)
        await call('attachSessionMoment', { conferenceId, sessionId, momentId: BigInt(momentId) });
    }

  // Rounds down to five minutes, then goes back 15: at 10:07 the session began at 09:50 and ends
  // at 10:50. It has thus been running for 15 to 20 minutes, whenever the demo is filled.
  const startsAt = new Date(Math.floor(now.getTime() / (5 * minuteMs)) * 5 * minuteMs - 15 * minuteMs);
  const endsAt = new Date(startsAt.getTime() + 60 * minuteMs);
  const live = await addSession(conferenceId, programme.live, { startsAt, endsAt, room: 'Ridge link' });
  broadcast(moments.live, startsAt);
  const momentId = BigInt(moments.live);
  await call('attachSessionMoment', { conferenceId, sessionId: live.sessionId, momentId });

  const { past, future, draft } = programme.smallConferences;
  const { PUBLISHED, DRAFT } = ConferenceStatus;
  // The number is the distance from today in days. 364 is 52 whole weeks, so next year's
  // conference falls on the same weekday as today.
  for (const [about, days, sessions, status] of [
    [{ slug: 'small-maps-day', name: 'Small Maps Day', location: 'Porto' }, -61, past, PUBLISHED],
    [{ slug: 'first-snow', name: 'First Snow 初雪安全日', location: 'Online' }, 33, future, PUBLISHED],
    [{ slug: 'atlantic-paths-next-year', name: 'Atlantic Paths, next year' }, 364, draft, DRAFT],
  ] as const) {
    const id = await addConference(about, days, days, status);
    // Sessions of the draft conference stay unpublished, like the conference itself.
    for (const [index, session] of sessions.entries())
      await addSession(id, session, slotOn(days, index), { published: status === PUBLISHED });
  }
  return { slug: main.slug, conferenceId: Number(conferenceId), liveSessionId: Number(live.sessionId) };
}
