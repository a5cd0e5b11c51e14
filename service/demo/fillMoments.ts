/*
 * Writes the moments of one user: notes, links, recorded conversations, uploaded files and one
 * that is still being recorded. Dates are counted from the calendar's present, so the history
 * looks equally fresh whenever it is filled. Conversations are put in order of time first, then
 * spoken in one go, stored and written one by one. Minutes are changed only after the writer has
 * finished. The ids of moments that other steps need are returned by name.
 */
import { SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import { MomentStatus, MomentType, SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { SuggestionKind } from '../../src/schema/gen/suggestion/v1/payload_pb';
import type { Minutes } from '../minutes/minutes';
import { productMeeting } from '../minutes/fixtures/productMeeting';
import { tidesLecture } from '../minutes/fixtures/tidesLecture';
import { segmentsPerPage } from '../runs/transcripts';
import { calendarAround, type Calendar } from './calendar';
import { timeZone as conferenceTimeZone } from './content/conferences';
import { links, notes, shortMeetings, walkLog } from './content/history';
import type { Talk } from './content/script';
import * as talks from './content/talks';
import { workshop } from './content/workshop';
import { aboutEverySection, everySection } from './content/everySection';
import type { PreparedService } from '../service';
import { pdfOf } from './files/pdf';
import { drawMap } from './files/picture';
import { recordingsOf } from './files/speech';
import { createMomentWriter, soundFile, type BareMoment, type File, type RecordedTalk } from './momentWriter';

/**
 * One string for each page; line breaks within it are part of the text.
 */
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

/**
 * Sets how far back notes and short meetings reach. With rounding up and the day added in
 * daysBack, the oldest can be 151 days old.
 */
const historyDays = 150;
/**
 * Taken in turn by index: the sixth meeting, index 5, is at 11:00 again.
 */
const meetingTimes = ['08:45', '11:00', '14:30', '16:00'];
const noteTimes = ['07:40', '12:50', '18:20', '21:30'];

/** Returns the ids of those that have something particular to show. */
export async function fillMoments(service: PreparedService, userId: number, calendar: Calendar) {
  const write = createMomentWriter(service, userId);
  const { at, atWork, now } = calendar;
  const minutesAgo = (minutes: number) => new Date(now.getTime() - minutes * 60_000);

  // The position in the list decides the date, so a new entry shifts the dates of the others.
  for (const [index, { type, title, text }] of notes.entries())
    write.text({
      title,
      text,
      type: type === 'note' ? MomentType.NOTE : MomentType.REFLECTION,
      occurredAt: at(-daysBack(index, notes.length), noteTimes[index % noteTimes.length]!),
    });
  // The odd indexes go back one day more, so the steps are uneven: 1, 5, 7, 11 and 13 days ago.
  for (const [index, { title, text }] of walkLog.entries())
    write.text({ title, text, type: MomentType.NOTE, occurredAt: at(-1 - 3 * index - (index % 2), '07:05') });
  // One every six days: 2, 8 and 14 days ago, and so on.
  for (const [index, { type, title, text, address }] of links.entries())
    write.text({
      title,
      text,
      uri: address,
      type: type === 'link' ? MomentType.LINK : MomentType.FEED,
      occurredAt: at(-2 - 6 * index, '08:15'),
    });

  // Kept in a variable because the ids are looked up later by these very objects; a second call
  // would make new ones that the map doesn't know.
  const named = namedTalks(calendar);
  // Short meetings are copied to add a date, while the named talks go in as they are. Sorting puts
  // the oldest first.
  const conversations: RecordedTalk[] = [
    ...shortMeetings.map((meeting, index) => ({
      ...meeting,
      occurredAt: atWork(-daysBack(index, shortMeetings.length), meetingTimes[index % meetingTimes.length]!),
    })),
    ...Object.values(named),
  ].sort((one, other) => one.occurredAt.getTime() - other.occurredAt.getTime());
  // All talks are passed together, so a line that the same voice says in several of them is spoken
  // only once. The files come back in the order of the talks, so the list must not be sorted again
  // after this.
  const files = await recordingsOf(conversations.map(({ talk }) => talk));
  // The key is the conversation object itself, not its title.
  const ids = new Map<RecordedTalk, number>();
  for (const [index, conversation] of conversations.entries()) {
    const { title, talk } = conversation;
    // The order is that of the suggestions, too.
    const recording = await write.store(soundFile(title, talk, files[index]!));
    ids.set(conversation, write.talk(conversation, recording));
  }

  await write.finish();
  // Of the named talks only the tides lecture has a rewrite. It takes finished minutes and returns
  // changed ones, so it has its turn after finish.
  for (const [conversation, id] of ids) if (conversation.rewrite) write.rewrite(id, conversation);

  // Used twice, for the moment and for its sections, so that dates inside the sections fit the day
  // of the moment.
  const everySectionAt = at(-20, '12:00');
  // Borrows the transcript of the workshop, but brings its own minutes. The sections are built in
  // a callback because they need the id of the document, which the writer hands over.
  const everySectionId = write.byHand(
    { title: 'Example: every kind of section', occurredAt: everySectionAt, talk: workshop },
    aboutEverySection,
    (documentId) => everySection(documentId, everySectionAt),
  );
  // The file is stored first, since the moment refers to it as its asset; the file itself is taken
  // out of what the moment gets.
  for (const { file, ...moment } of uploads(calendar))
    write.bare({ ...moment, asset: await write.store(file) });
  // The id is there for every name, because all named talks went through the loop above.
  const idOf = (name: keyof typeof named) => ids.get(named[name])!;
  // The mentoring talk, the hut interview, the product meeting and the voice memo are written as
  // well, but their ids are not passed on.
  return {
    survey: idOf('survey'),
    workshop: idOf('workshop'),
    everySection: everySectionId,
    partnerMeeting: idOf('partnerMeeting'),
    keynote: idOf('keynote'),
    oldRoadsTalk: idOf('oldRoadsTalk'),
    tidesLecture: idOf('tidesLecture'),
    /** Is being recorded; the conference shows it while it grows. */
    live: write.bare({
      title: 'Live from the ridge',
      type: MomentType.CONVERSATION,
      status: MomentStatus.PROCESSING,
      occurredAt: minutesAgo(15),
    }),
  };
}

/** The first of a list is from yesterday, and the further back, the fewer there are. */
function daysBack(index: number, count: number): number {
  // With ten entries, index 0 gives 1 day, index 1 gives 7, index 5 gives 58 and index 9 gives
  // 131. The power of 1.4 widens the gaps; 1 would space them evenly. Callers put the minus sign
  // in front.
  return 1 + Math.ceil(historyDays * (index / count) ** 1.4);
}

/**
 * The check with satisfies keeps the exact names of the entries, and idOf accepts only those. An
 * entry added here is spoken and written without further changes.
 */
function namedTalks({ now, at, atWork }: Calendar) {
  // The three conference talks are dated in the conference's own zone, on day -1, which is also
  // the first day of the main conference. The other talks follow the user's calendar.
  const conference = calendarAround(now, conferenceTimeZone);
  return {
    survey: {
      title: 'Waymark survey: harbour to lighthouse',
      occurredAt: at(-12, '10:05'),
      // A transcript that comes in more than one page.
      talk: talks.waymarkSurvey(segmentsPerPage + 1),
    },
    mentoring: { title: 'Talk with Ingrid', occurredAt: atWork(-9, '17:00'), talk: talks.mentoring },
    hutInterview: {
      title: 'Interview: Agnes, hut warden',
      occurredAt: at(-7, '08:30'),
      talk: talks.hutInterview,
    },
    productMeeting: {
      title: 'Product weekly: offline maps',
      occurredAt: atWork(-4, '10:00'),
      talk: onlyRelativeDates(productMeeting),
    },
    partnerMeeting: {
      title: '云栈合作会议：古道数据',
      occurredAt: atWork(-3, '09:00'),
      talk: talks.partnerMeeting,
    },
    workshop: {
      title: 'Workshop: finding the way in fog',
      occurredAt: atWork(-2, '09:00'),
      talk: workshop,
    },
    keynote: {
      title: 'Noor Haddad: the last kilometre',
      occurredAt: conference.at(-1, '09:30'),
      talk: talks.keynote,
    },
    oldRoadsTalk: {
      title: '陈立：古道上的数字路标',
      occurredAt: conference.at(-1, '10:30'),
      talk: talks.oldRoadsTalk,
    },
    tidesLecture: {
      title: '公开课：潮汐是怎么形成的',
      occurredAt: conference.at(-1, '11:30'),
      talk: withoutUser(tidesLecture),
      rewrite: withoutTasks,
    },
    voiceMemo: {
      title: 'On the way home from the ferry',
      occurredAt: at(-1, '18:40'),
      talk: talks.voiceMemo,
    },
  } satisfies Record<string, RecordedTalk>;
}

/** Files as they wait for their owner, for their turn, or for help. */
function uploads({ now, at }: Calendar): (Omit<BareMoment, 'asset'> & { file: File })[] {
  // The number picks the landscape, and the same number draws the same map each time.
  const picture = (name: string, landscape: number) => ({
    name,
    mimeType: 'image/png',
    type: SourceType.IMAGE,
    content: drawMap(landscape),
  });
  const pdf = (name: string, pages: readonly string[]) => ({
    name,
    mimeType: 'application/pdf',
    type: SourceType.PDF,
    content: pdfOf(pages),
  });
  // The status is set directly here, and the failed file brings its error along. The checklist is
  // dated 25 minutes before the present instead of at a clock time, so it can't lie in the future.
  return [
    {
      title: 'Sketch of the coast path',
      type: MomentType.IMAGE,
      status: MomentStatus.UPLOADED,
      occurredAt: at(-2, '15:20'),
      file: picture('coast-path.png', 5),
    },
    {
      title: '古道草图',
      type: MomentType.IMAGE,
      status: MomentStatus.UPLOADED,
      occurredAt: at(-17, '15:45'),
      file: picture('古道.png', 6),
    },
    {
      title: 'Route book: harbour to lighthouse',
      type: MomentType.FILE,
      status: MomentStatus.UPLOADED,
      occurredAt: at(-5, '13:10'),
      file: pdf('Route book.pdf', routeBookPages),
    },
    {
      title: 'Scan of an old map',
      type: MomentType.FILE,
      status: MomentStatus.FAILED,
      occurredAt: at(-6, '16:30'),
      file: pdf('Old map.pdf', ['']),
      processingError: {
        code: 'MOMENT_PDF_WITHOUT_TEXT',
        message: 'This PDF contains no text. Scanned pages are images, which Parlevo can’t read yet.',
        retryable: false,
      },
    },
    {
      title: 'Checklist for the release',
      type: MomentType.FILE,
      status: MomentStatus.PENDING,
      occurredAt: new Date(now.getTime() - 25 * 60_000),
      file: {
        name: 'Checklist.md',
        mimeType: 'text/markdown',
        type: SourceType.FILE,
        content: Buffer.from(
          '# Before the release\n\n- [ ] Test in the cold\n- [ ] 检查中文翻译\n- [x] Ask Elin\n',
        ),
      },
    },
  ];
}

/** The meeting names days of its own spring. */
function onlyRelativeDates({ segments, durationMs }: Talk): Talk {
  // Turns "until March 12" into "until next Friday". The search minds capitals and finds only
  // these spellings; other dates in the meeting would stay.
  const names = {
    'March 23': 'the first of next month',
    'March 12': 'next Friday',
    February: 'last month',
    April: 'summer',
  };
  // Each replacement works on the result of the one before. None of the new words contains a name
  // still to be replaced, so the order doesn't matter.
  const reworded = (text: string) =>
    Object.entries(names).reduce((all, [date, words]) => all.replaceAll(date, words), text);
  // Segments are copied, because the meeting is a shared fixture. Their times stay, so new words
  // have to fit into the old places.
  return { durationMs, segments: segments.map((segment) => ({ ...segment, text: reworded(segment.text) })) };
}

/** Somebody else's lesson: none of its pupils is the user. */
function withoutUser({ segments, durationMs }: Talk): Talk {
  // A segment without a speaker stays without one. Copies are made here too, so that the lecture
  // itself keeps its subjects.
  return {
    durationMs,
    segments: segments.map((segment) => ({
      ...segment,
      speaker: segment.speaker && { ...segment.speaker, subject: SpeakerSubject.OTHER },
    })),
  };
}

/** The homework is for the pupils. */
function withoutTasks(minutes: Minutes): Minutes {
  // Suggestions of other kinds stay, and the minutes passed in are not changed.
  const suggestions = minutes.suggestions.filter(({ kind }) => kind !== SuggestionKind.USER_TODO);
  return { ...minutes, suggestions };
}
