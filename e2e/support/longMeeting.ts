// A meeting that has been going on for long, as the service would tell it: the page's live channel ends here.
import { create, fromBinary, toBinary, type MessageInitShape } from '@bufbuild/protobuf';
import type { Page, WebSocketRoute } from '@playwright/test';
import {
  RealtimeTranscribeRequestType,
  StreamRealtimeTranscribeRequestSchema,
  StreamRealtimeTranscribeResponseSchema,
} from '../../src/schema/gen/parlevo/v1/realtime_transcribe_pb';
import { LiveSummaryBlockType } from '../../src/schema/gen/summary/v1/realtime_pb';

/**
 * A heading comes before every tenth note, beginning with the first: 300 notes bring 30 headings.
 */
const notesPerSection = 10;

type Event = MessageInitShape<typeof StreamRealtimeTranscribeResponseSchema>['event'];

interface LongMeeting {
  /** The next line, word by word as it is recognised. */
  say(): Promise<void>;
  /** A note on the last line. */
  note(): void;
}

/** Three hours bring 4000 lines and 300 notes. Call it before the recording begins. */
export async function holdLongMeeting(
  page: Page,
  { lineCount = 4000, noteCount = 300 } = {},
): Promise<LongMeeting> {
  let socket: WebSocketRoute | undefined;
  let sessionId = '';
  let sequence = 0n;
  let revision = 0n;
  let lines = 0;
  let notes = 0;

  // One counter numbers the events of all kinds, from 1 upwards. Before the page has opened its
  // channel nothing is sent and no number is used up, since the optional call skips its arguments
  // as well.
  const send = (event: Event) =>
    socket?.send(
      Buffer.from(
        toBinary(
          StreamRealtimeTranscribeResponseSchema,
          create(StreamRealtimeTranscribeResponseSchema, { sequence: ++sequence, event }),
        ),
      ),
    );
  const hear = (payload: object) =>
    send({ case: 'transcribe', value: { sessionId, sequence, ...payload } } as Event);

  function nextLine() {
    const number = ++lines;
    const speaker = Math.floor(number / 3) % 5;
    return {
      segmentId: `line-${number}`,
      text: `Line ${number}: ${words.slice(0, 4 + ((number * 7) % 12)).join(' ')}.`,
      speaker: { speakerId: String(speaker), displayName: names[speaker] },
    };
  }

  /** @param line that the note cites */
  function nextNote(line: number) {
    const number = ++notes;
    const note = {
      blockId: `note-${number}`,
      blockType: LiveSummaryBlockType.POINT,
      markdown: `Note ${number}, **important**, ${words.slice(0, 6 + (number % 9)).join(' ')}.`,
      sources: [{ locator: { case: 'transcriptRange', value: { segmentId: `line-${line}` } } }],
    };
    // Notes 1, 11, 21 and so on open a section, and their heading goes ahead of them. Note 11
    // gives section 2, as 11 / 10 is rounded up.
    if (number % notesPerSection !== 1) return [note];
    const section = Math.ceil(number / notesPerSection);
    const heading = {
      blockId: `section-${section}`,
      blockType: LiveSummaryBlockType.SECTION_HEADING,
      markdown: `Topic ${section}`,
    };
    return [heading, note];
  }

  const changeNotes = (upserts: object[], full = false) =>
    send({
      case: 'liveSummary',
      value: { sessionId, revision: ++revision, change: { case: 'blocks', value: { full, upserts } } },
    } as Event);

  // The first line goes out alone, then one revision replaces it with the whole list, itself
  // included, so thousands of lines need only two messages. Lines are made before notes, because
  // notes cite them by their ids.
  function tellAllSoFar() {
    const first = nextLine();
    hear({ payload: { case: 'segment', value: first } });
    const segments = [first, ...Array.from({ length: lineCount - 1 }, nextLine)];
    hear({ payload: { case: 'revision', value: { replaces: [first.segmentId], segments } } });
    const title = { blockId: 'title', blockType: LiveSummaryBlockType.TITLE, markdown: 'The first snow' };
    const step = lineCount / noteCount;
    const blocks = Array.from({ length: noteCount }, (_, index) =>
      nextNote(Math.round(step * (index + 0.5))),
    );
    changeNotes([title, ...blocks.flat()], true);
  }

  // Playwright connects a routed socket to no server unless told to, so everything the page hears
  // comes from here. A socket opened before this call is not caught.
  await page.routeWebSocket(/realtime\/transcribe/, (route) => {
    socket = route;
    route.onMessage((message) => {
      const request = fromBinary(StreamRealtimeTranscribeRequestSchema, Buffer.from(message as Buffer));
      if (request.type === RealtimeTranscribeRequestType.START) {
        // Kept before anything is told, because each event carries the id that the page chose.
        sessionId = request.sessionId;
        tellAllSoFar();
      }
      if (request.type === RealtimeTranscribeRequestType.STOP) void route.close();
    });
  });

  return {
    async say() {
      const line = nextLine();
      const spoken = line.text.split(' ');
      for (const part of [0.4, 0.7, 1]) {
        const text = spoken.slice(0, Math.ceil(spoken.length * part)).join(' ');
        hear({ payload: { case: 'partial', value: { text } } });
        await page.waitForTimeout(250);
      }
      hear({ payload: { case: 'segment', value: line } });
    },
    // The line is counted when say() begins, so wait for say() to end if the cited segment shall
    // already be on the page.
    note: () => void changeNotes(nextNote(lines)),
  };
}

/**
 * The speaker's number is taken modulo five, so it must change along with the length of this list.
 */
const names = ['Maya', 'Tom', 'Priya', 'Jonas', 'Elin'];
const words =
  'we ship the fog card with the corrected compass before the first snow because most people get lost then'.split(
    ' ',
  );
