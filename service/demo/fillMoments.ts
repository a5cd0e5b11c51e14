import { SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import { MomentStatus, MomentType, SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { SuggestionKind } from '../../src/schema/gen/suggestion/v1/payload_pb';
import type { AboutMaterial, Minutes } from '../minutes/minutes';
import { productMeeting } from '../minutes/fixtures/productMeeting';
import { tidesLecture } from '../minutes/fixtures/tidesLecture';
import { segmentsPerPage } from '../runs/transcripts';
import { calendarAround, type Calendar } from './calendar';
import { timeZone as conferenceTimeZone } from './content/conferences';
import { links, notes, shortMeetings } from './content/history';
import type { Talk } from './content/script';
import * as talks from './content/talks';
import { workshop } from './content/workshop';
import { workshopMinutes, workshopSummary } from './content/workshopMinutes';
import { workshopSuggestions } from './content/workshopSuggestions';
import type { FilledService } from './demo';
import { pdfOf } from './files/pdf';
import { drawMap } from './files/picture';
import { recordingOf } from './files/speech';
import { createMomentWriter, type RecordedTalk } from './moments';

const routeBookPages = [
  `Harbour to lighthouse
11 km, about four hours, 260 m of ascent

Start at the ferry stop and follow the white posts.
Fill your bottle at the mill: there is no water after it.
The beach is closed two hours before and after high water.`,
  `What to take along
Paper map, warm jacket, headlamp, something to eat
A phone with the map of the coast already on it

And somebody who knows when you want to be back.`,
];

const historyDays = 150;
const meetingTimes = ['09:30', '11:00', '14:30', '16:00'];
const noteTimes = ['07:40', '12:50', '18:20', '21:30'];

/** Returns the ids of those that have something particular to show. */
export async function fillMoments(service: FilledService, userId: number, calendar: Calendar) {
  const write = createMomentWriter(service, userId);
  const { at, atWork, now } = calendar;
  const conference = calendarAround(now, conferenceTimeZone);
  const minutesAgo = (minutes: number) => new Date(now.getTime() - minutes * 60_000);

  const featured = {
    workshop,
    productMeeting: onlyRelativeDates(productMeeting),
    tidesLecture: withoutUser(tidesLecture),
    partnerMeeting: talks.partnerMeeting,
    hutInterview: talks.hutInterview,
    mentoring: talks.mentoring,
    voiceMemo: talks.voiceMemo,
    keynote: talks.keynote,
    oldRoadsTalk: talks.oldRoadsTalk,
  };
  const recordings = Object.fromEntries(
    await Promise.all(
      Object.entries(featured).map(async ([name, talk]) => {
        const file = {
          name: `${name}.mp3`,
          mimeType: 'audio/mpeg',
          type: SourceType.AUDIO,
          content: await recordingOf(talk),
          durationSec: Math.round(talk.durationMs / 1000),
        };
        return [name, await write.store(file)] as const;
      }),
    ),
  );
  const talk = (
    name: keyof typeof featured,
    title: string,
    occurredAt: Date,
    rewrite?: RecordedTalk['rewrite'],
  ) => write.talk({ title, occurredAt, talk: featured[name], recording: recordings[name], rewrite }).id;

  // The oldest first, so that newer suggestions stand above older ones.
  const spread = (index: number, count: number) => -Math.ceil(historyDays * (index / count) ** 1.4) - 1;
  for (const [index, { title, talk }] of [...shortMeetings.entries()].toReversed())
    write.talk({
      title,
      talk,
      occurredAt: atWork(spread(index, shortMeetings.length), meetingTimes[index % meetingTimes.length]!),
    });
  for (const [index, { type, title, text }] of [...notes.entries()].toReversed())
    write.text({
      title,
      text,
      type: type === 'note' ? MomentType.NOTE : MomentType.REFLECTION,
      occurredAt: at(spread(index, notes.length), noteTimes[index % noteTimes.length]!),
    });
  for (const [index, { type, title, text, address }] of links.entries())
    write.text({
      title,
      text,
      uri: address,
      type: type === 'link' ? MomentType.LINK : MomentType.FEED,
      occurredAt: at(-2 - 6 * index, '08:15'),
    });

  const survey = write.talk({
    title: 'Waymark survey: harbour to lighthouse',
    occurredAt: at(-12, '10:05'),
    // A transcript that comes in more than one page.
    talk: talks.waymarkSurvey(segmentsPerPage + 1),
  }).id;
  const moments = {
    survey,
    mentoring: talk('mentoring', 'Talk with Ingrid', atWork(-9, '17:00')),
    hutInterview: talk('hutInterview', 'Interview: Agnes, hut warden', at(-7, '08:30')),
    tidesLecture: talk('tidesLecture', '公开课：潮汐是怎么形成的', conference.at(-1, '11:30')),
    oldRoadsTalk: talk('oldRoadsTalk', '陈立：古道上的数字路标', conference.at(-1, '10:30')),
    keynote: talk('keynote', 'Noor Haddad: The last kilometre', conference.at(-1, '09:30')),
    productMeeting: talk('productMeeting', 'Product weekly: offline maps', atWork(-4, '10:00')),
    partnerMeeting: talk('partnerMeeting', '云栈合作会议：古道数据', atWork(-3, '09:00')),
    workshop: talk('workshop', 'Workshop: finding the way in fog', atWork(-2, '09:00'), asWorkshop),
    voiceMemo: talk('voiceMemo', 'On the way home from the ferry', at(-1, '18:40')),
  };

  const picture = async (name: string, landscape: number) =>
    write.store({
      name,
      mimeType: 'image/png',
      type: SourceType.IMAGE,
      content: drawMap(landscape),
    });
  const routeBook = await write.store({
    name: 'Route book.pdf',
    mimeType: 'application/pdf',
    type: SourceType.PDF,
    content: pdfOf(routeBookPages),
  });
  const checklist = await write.store({
    name: 'Checklist.md',
    mimeType: 'text/markdown',
    type: SourceType.FILE,
    content: Buffer.from(
      '# Before the release\n\n- [ ] Test in the cold\n- [ ] 检查中文翻译\n- [x] Ask Elin\n',
    ),
  });
  const scan = await write.store({
    name: 'Old map.pdf',
    mimeType: 'application/pdf',
    type: SourceType.PDF,
    content: pdfOf(['']),
  });
  const uploaded = { status: MomentStatus.UPLOADED };
  const bare = {
    map: write.bare({
      ...uploaded,
      title: 'Sketch of the coast path',
      type: MomentType.IMAGE,
      occurredAt: at(-2, '15:20'),
      asset: await picture('coast-path.png', 5),
    }).id,
    secondMap: write.bare({
      ...uploaded,
      title: '古道草图',
      type: MomentType.IMAGE,
      occurredAt: at(-17, '15:45'),
      asset: await picture('古道.png', 6),
    }).id,
    routeBook: write.bare({
      ...uploaded,
      title: 'Route book: harbour to lighthouse',
      type: MomentType.FILE,
      occurredAt: at(-5, '13:10'),
      asset: routeBook,
    }).id,
    checklist: write.bare({
      title: 'Checklist for the release',
      type: MomentType.FILE,
      status: MomentStatus.PENDING,
      occurredAt: minutesAgo(25),
      asset: checklist,
    }).id,
    scan: write.bare({
      title: 'Scan of an old map',
      type: MomentType.FILE,
      status: MomentStatus.FAILED,
      occurredAt: at(-6, '16:30'),
      asset: scan,
      processingError: {
        code: 'NOTHING_TO_READ',
        message: 'There is no text in this file.',
        retryable: false,
      },
    }).id,
    /** Is being recorded; the conference shows it live. */
    live: write.bare({
      title: 'Live from the ridge',
      type: MomentType.CONVERSATION,
      status: MomentStatus.PROCESSING,
      occurredAt: minutesAgo(15),
    }).id,
  };
  return { ...moments, ...bare };
}

/** The meeting names days of its own spring. */
function onlyRelativeDates({ segments, durationMs }: Talk): Talk {
  const names = {
    'March 23': 'the first of next month',
    'March 12': 'next Friday',
    February: 'last month',
    April: 'summer',
  };
  const reworded = (text: string) =>
    Object.entries(names).reduce((all, [date, words]) => all.replaceAll(date, words), text);
  return { durationMs, segments: segments.map((segment) => ({ ...segment, text: reworded(segment.text) })) };
}

/** Somebody else's lesson: none of its pupils is the user. */
function withoutUser({ segments, durationMs }: Talk): Talk {
  return {
    durationMs,
    segments: segments.map((segment) => ({
      ...segment,
      speaker: segment.speaker && { ...segment.speaker, subject: SpeakerSubject.OTHER },
    })),
  };
}

function asWorkshop({ suggestions }: Minutes, about: AboutMaterial): Minutes {
  const document = workshopMinutes(about.documentId, about.startedAt);
  return {
    document,
    summary: workshopSummary,
    title: document.title,
    suggestions: [
      ...suggestions.filter(({ kind }) => kind !== SuggestionKind.USER_TODO),
      ...workshopSuggestions(document, about),
    ],
  };
}
