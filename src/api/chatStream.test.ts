// The memory chat against a small service that breaks the connection wherever a test wants it to.
import type { ServerResponse } from 'node:http';
import * as fc from 'fast-check';
import { beforeEach, expect, test, vi } from 'vitest';
import { startScriptedService } from './scriptedService';

/**
 * The fields of the request that the tests look at. The body is merely cast to this, so a wrong
 * request shows up in the expectations and not here.
 */
interface Asked {
  message: string;
  session_id?: string;
  idempotency_key: string;
  after_sequence: number;
}

/**
 * May answer at once or return a promise; the service awaits either.
 */
type Answering = (asked: Asked, response: ServerResponse) => unknown;

/** What the service does with the first request of a question, the second, and so on; the last one is repeated. */
let script: Answering[];
/**
 * Its length also tells how far the script has got, so emptying it starts the script anew.
 */
let asked: Asked[];

/** Any other call of the service. */
let answerOther: (path: string, response: ServerResponse) => unknown;

const origin = await startScriptedService(async ({ url, body }, response) => {
  if (!url.pathname.endsWith('/profile/chat:stream')) return answerOther(url.pathname, response);
  // Noted before the script is consulted, because the count picks the step: with two steps,
  // requests 1, 2 and 3 get indexes 0, 1 and 1.
  asked.push(body as Asked);
  await script[Math.min(asked.length, script.length) - 1]!(body as Asked, response);
});

/**
 * Imported dynamically because static imports would be evaluated before the service above has
 * started.
 */
const { startLanguage } = await import('../core/language/i18n');
const { apiHttp } = await import('../core/http/clients');
const { chatWithProfileStream } = await import('./chatStream');
await startLanguage('en');

beforeEach(() => {
  asked = [];
  // No waiting between two attempts.
  vi.spyOn(Math, 'random').mockReturnValue(0);
});

/**
 * Chosen for their bytes: the Chinese characters and the joined emoji take several each, so a cut
 * can fall inside one. The empty piece uses up a sequence number but must not reach the callback.
 */
const pieces = ['Am Dienstag ', '和王芳 ', 'haben Sie 👩‍👩‍👧 ', '', 'getroffen.'];
/**
 * The event at index i has sequence i + 1: five pieces, then the completed answer as 6. So
 * `events.slice(n)` is just what follows event n.
 */
const events: object[] = [
  ...pieces.map((text, i) => ({ sessionId: 's1', sequence: i + 1, delta: { text } })),
  {
    sessionId: 's1',
    sequence: pieces.length + 1,
    completed: {
      answer: pieces.join(''),
      references: [{ source: 'MEMORY_SOURCE_CHAT', externalId: '7', content: 'Lunch' }],
    },
  },
];
/**
 * `toEqual` overlooks properties that are undefined but no others, so an answer marked as cut off
 * would not match.
 */
const wholeAnswer = {
  session_id: 's1',
  answer: pieces.join(''),
  references: [{ external_id: '7', content: 'Lunch' }],
};
/**
 * Bytes and not a string, so that the tests can cut in the middle of a character.
 */
const lines = (list: object[]) => Buffer.from(list.map((event) => JSON.stringify(event) + '\n').join(''));

const sendAll: Answering = ({ after_sequence }, response) =>
  response.end(lines(events.slice(after_sequence)));
/**
 * Breaks off before any headers, so `fetch` itself fails. The client takes that as final on its
 * first attempt and as an interruption later.
 */
const breakOff: Answering = (_, response) => response.destroy();
const refuse =
  (status: number): Answering =>
  (_, response) =>
    response.writeHead(status).end('{}');

/** Sends so many bytes, then breaks the connection or just ends the body. */
const sendBytes =
  (count: number, { politely, repeat = 0 }: { politely: boolean; repeat?: number }): Answering =>
  async ({ after_sequence }, response) => {
    // `repeat` sends events again that the client already has: after sequence 3 with a repeat of
    // 2, it starts from event 2, and the client must skip 2 and 3. Without the lower bound, a
    // negative index would count from the end.
    const bytes = lines(events.slice(Math.max(0, after_sequence - repeat))).subarray(0, count);
    // In two pieces, so that a character may arrive in halves.
    response.write(bytes.subarray(0, count / 2));
    await new Promise((flushed) => setImmediate(flushed));
    // An odd count loses no byte, as `subarray` drops the fraction alike in both calls: 7 gives
    // bytes 0 to 2, then 3 to 6.
    await new Promise((flushed) => response.write(bytes.subarray(count / 2), flushed));
    // A connection that is destroyed takes with it what the client has not read yet.
    await new Promise((read) => setTimeout(read, 5));
    if (politely) response.end();
    else response.destroy();
  };

test('wherever the connection breaks, the answer arrives once, whole and with its references', async () => {
  // About one cut in five gives no answer at all; the others send part of one.
  const cut = fc.oneof(
    { weight: 1, arbitrary: fc.constant(breakOff) },
    {
      weight: 4,
      arbitrary: fc
        .record({
          count: fc.nat({ max: lines(events).length }),
          politely: fc.boolean(),
          repeat: fc.nat({ max: 2 }),
        })
        .map(({ count, ...how }) => sendBytes(count, how)),
    },
  );
  // The first request is kept apart from the cuts because it must at least get headers. With four
  // cuts, five connections break before `sendAll` gets the sixth request, the last one that the
  // client makes when none brings anything new.
  await fc.assert(
    fc.asyncProperty(fc.nat({ max: 300 }), fc.array(cut, { maxLength: 4 }), async (first, cuts) => {
      // Reset here as well, since `beforeEach` runs once for the test and not for each run of the
      // property.
      asked = [];
      script = [sendBytes(first, { politely: false }), ...cuts, sendAll];
      const received: string[] = [];
      expect(
        await chatWithProfileStream('Whom did I meet?', undefined, (text) => received.push(text)),
      ).toEqual(wholeAnswer);
      // What came after the last piece may have been the finished answer.
      expect(received).toEqual(pieces.filter(Boolean));
      // One key for all attempts, or the service would take a retry for a new question.
      expect(new Set(asked.map((question) => question.idempotency_key)).size).toBe(1);
      expect(asked[0]).toMatchObject({ message: 'Whom did I meet?', after_sequence: 0 });
      expect(asked[0]).not.toHaveProperty('session_id');
    }),
    { numRuns: 60 },
  );
});

test('a connection that fell silent is given up once the network is back', async () => {
  // Takes the place of the browser's window. The methods are bound because the client calls them
  // on the global object, which is no `EventTarget` in Node.
  const page = new EventTarget();
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  vi.stubGlobal('removeEventListener', page.removeEventListener.bind(page));
  const fallSilent: Answering = (_, response) => void response.write(lines(events.slice(0, 2)));
  script = [fallSilent, sendAll];
  const answer = chatWithProfileStream('?', undefined, (text) => {
    if (text === pieces[1]) setTimeout(() => page.dispatchEvent(new Event('online')));
  });
  expect(await answer).toEqual(wholeAnswer);
  // The second request starts after event 2: what came before the silence is kept and not asked
  // for again.
  expect(asked.map(({ after_sequence }) => after_sequence)).toEqual([0, 2]);
  vi.unstubAllGlobals();
});

test('an answer goes on while another call fails again and again', async () => {
  const page = new EventTarget();
  // `dispatchEvent` is included here, so that an event fired by the code under test would reach
  // the listeners of the running stream.
  for (const name of ['addEventListener', 'removeEventListener', 'dispatchEvent'] as const)
    vi.stubGlobal(name, page[name].bind(page));
  let configurationIsRead = () => {};
  // Resolves once the answer to `/auth/config` has been sent. The stream waits for it, so the test
  // gets to its end only if the failed call makes the client ask for the configuration.
  const untilRead = new Promise<void>((resolve) => (configurationIsRead = resolve));
  answerOther = (path, response) => {
    const isFailing = path.endsWith('/profile/chat/sessions');
    response.writeHead(isFailing ? 503 : 200, { 'Content-Type': 'application/json' });
    response.end('{}', () => path.endsWith('/auth/config') && configurationIsRead());
  };
  script = [
    async (_, response) => {
      response.write(lines(events.slice(0, 2)));
      await untilRead;
      // What the client makes of that answer, it has done when the next one has come.
      await fetch(`${origin}/next`);
      response.end(lines(events.slice(2)));
    },
    sendAll,
  ];
  const answer = chatWithProfileStream('?');
  await expect(apiHttp.get('/profile/chat/sessions')).rejects.toThrow('503');
  expect(await answer).toEqual(wholeAnswer);
  // The count is what proves the point: a dropped stream would have been completed by `sendAll`
  // with the same answer.
  expect(asked).toHaveLength(1);
  vi.unstubAllGlobals();
});

test('a long answer arrives whole, however often its connection breaks', async () => {
  // One word per connection makes 13 requests, far more than the retries allowed in a row. It
  // works because each connection brings an event, which sets the count of drops back to zero.
  const words = Array.from({ length: 12 }, (_, index) => ({ sequence: index + 1, delta: { text: 'word ' } }));
  const end = { sequence: 13, completed: { answer: 'word '.repeat(12) } };
  script = [
    ({ after_sequence: done }, response) =>
      response.end(lines(done < words.length ? words.slice(done, done + 1) : [end])),
  ];
  expect(await chatWithProfileStream('?')).toEqual({
    session_id: '',
    answer: end.completed.answer,
    references: [],
  });
});

test('an answer that can never be completed: what there is of it, marked, or a failure when there is nothing', async () => {
  script = [({ after_sequence }, response) => response.end(lines(events.slice(after_sequence, 2)))];
  expect(await chatWithProfileStream('?')).toEqual({
    session_id: 's1',
    answer: pieces.slice(0, 2).join(''),
    references: [],
    is_cut_off: true,
  });
  // One request that brought two events, then five that brought nothing.
  expect(asked).toHaveLength(6);

  // `asked` isn't emptied, which does no harm with a script of one step. Without any text there is
  // nothing to return, so the client throws.
  script = [(_, response) => response.end()];
  await expect(chatWithProfileStream('?')).rejects.toThrow('Profile chat stream ended unexpectedly');
});

// Where `sendAll` comes last, another request would succeed, so the expected failure shows that
// none was made. The 200 bytes hold the first two events, of 64 and 62 bytes, and part of the
// third. The failure with its reason lacks a line break: a last line is still read if it is whole
// JSON.
test.each<[string, Answering[], string]>([
  ['no connection at the first attempt', [breakOff, sendAll], 'fetch failed'],
  ['no such conversation', [refuse(404), sendAll], 'Profile chat request failed (404)'],
  ['not signed in any more', [refuse(401), sendAll], 'Profile chat request failed (401)'],
  [
    'an answer that the service no longer holds',
    [sendBytes(200, { politely: true }), refuse(404), sendAll],
    'Profile chat stream ended unexpectedly',
  ],
  [
    'a service that can not answer',
    [sendBytes(200, { politely: true }), refuse(503), sendAll],
    'Profile chat request failed (503)',
  ],
  [
    'a failure with its reason',
    [(_, response) => response.end('{"sequence":1,"failed":{"error":{"message":"No memory yet"}}}')],
    'No memory yet',
  ],
  ['a failure without one', [(_, response) => response.end('{"failed":{}}\n')], 'Profile chat failed'],
  ['a line that is no event', [(_, response) => response.end('<html>\n'), sendAll], 'JSON'],
])('final: %s', async (_, answers, message) => {
  script = answers;
  await expect(chatWithProfileStream('?')).rejects.toThrow(message);
});

test('stops when the user does, and says nothing more', async () => {
  const stop = new AbortController();
  // The 150 bytes hold two whole events, yet only the first may be reported, since the callback
  // aborts during it. The abort must also win over the interruption, which would otherwise lead to
  // a second request.
  script = [sendBytes(150, { politely: true }), sendAll];
  const received: string[] = [];
  const answer = chatWithProfileStream(
    '?',
    's1',
    (text) => {
      received.push(text);
      stop.abort(new Error('stopped by the user'));
    },
    stop.signal,
  );
  await expect(answer).rejects.toThrow('stopped by the user');
  expect(received).toEqual(pieces.slice(0, 1));
  expect(asked).toHaveLength(1);
});
