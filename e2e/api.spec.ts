// The client's own calls in a real tab, against a service that is full of sample data.
import type { Page } from '@playwright/test';
import { clientOf } from '../service/testing';
import { expect, test as withSample } from './support/sample';
import { importInTab } from './support/sources';

/**
 * Tells the compiler about the module that `openTab` puts on the window. The `typeof import` is a
 * type alone and loads nothing into the test process.
 */
declare global {
  interface Window {
    calls: typeof import('./support/inTab');
  }
}

/**
 * Signs the whole context in before the page opens, so a second page that a test makes from the
 * same context is signed in as well.
 */
const test = withSample.extend<{ tab: Page }>({
  tab: async ({ context, sample }, provide) => {
    await sample.signIn(context);
    await provide(await openTab(await context.newPage()));
  },
});
// One after the other: each further worker would make the sample data anew, which takes longer than the tests.
test.describe.configure({ mode: 'default' });

/**
 * The module is loaded after the page, because going to another page would throw away what was put
 * on the window.
 */
async function openTab(tab: Page): Promise<Page> {
  await tab.goto('/info');
  await importInTab(tab, '/e2e/support/inTab.ts', 'calls');
  return tab;
}

test('moments come newest first, page by page, and are found by their words', async ({ tab, sample }) => {
  // The function runs in the tab and can't see the test's variables. What it needs is handed over
  // as an argument, and what it returns must be serialisable.
  const { pages, found } = await tab.evaluate(async () => {
    const { api } = window.calls;
    const first = await api.listMoments();
    // Continues after as many moments as really came, so the test doesn't depend on the size of a
    // page.
    const second = await api.listMoments({ offset: first.moments.length });
    return { pages: [first, second], found: (await api.listMoments({ query: '古道' })).moments };
  });
  const moments = pages.flatMap((page) => page.moments);
  // Both pages together hold 100 different moments. Had the second repeated one of the first, the
  // set would be smaller.
  expect(new Set(moments.map(({ id }) => id)).size).toBe(100);
  const times = moments.map(({ occurred_at: at }) => Date.parse(at!));
  // `toSorted` leaves the received order alone and is stable, so moments of the same time may
  // stand in either order.
  expect(times).toEqual(times.toSorted((one, other) => other - one));
  expect(found.map(({ id }) => id)).toContain(sample.moments.partnerMeeting);
});

test('a moment brings its minutes, its transcript and its sound', async ({ tab, sample }) => {
  const { detail, part } = await tab.evaluate(async (id) => {
    const includes = ['document', 'editable_transcript', 'recording_url'] as const;
    const opened = await window.calls.api.getMoment(id, includes);
    // Both ends of a range count: 100 to 199 are 100 bytes, answered with 206 for partial content.
    const sound = await fetch(opened.recording!.download_url, { headers: { range: 'bytes=100-199' } });
    return { detail: opened, part: { status: sound.status, size: (await sound.arrayBuffer()).byteLength } };
  }, sample.moments.partnerMeeting);
  expect(detail.warnings).toEqual([]);
  expect(detail.moment.summary).toBeTruthy();
  expect(detail.summary_document?.sections.length).toBeGreaterThan(2);
  expect(detail.editable_transcript?.segments.length).toBeGreaterThan(5);
  expect(part).toEqual({ status: 206, size: 100 });
});

test('of two copies of a transcript, the one that is saved later meets a conflict and changes nothing', async ({
  context,
  tab,
  sample,
}) => {
  // This one comes in more than one page.
  const other = await openTab(await context.newPage());
  // A transcript belongs to a run, not to the moment itself, so the moment is asked for its run
  // first.
  const read = (one: Page) =>
    one.evaluate(async (id) => {
      const { moment } = await window.calls.api.getMoment(id);
      return window.calls.api.getRunTranscript(moment.summary_run_id!);
    }, sample.moments.survey);
  // Gives back the texts after a successful save and the error code after a refused one. The
  // revision that was read goes along as the expected one.
  const save = (one: Page, { run_id, revision, segments }: Awaited<ReturnType<typeof read>>, text: string) =>
    one.evaluate(
      async ([id, expected, anchor, removed, words]) => {
        // Both new segments go behind the same anchor. The second is put directly after it and
        // pushes the first one down, so "2" ends up before "1".
        const edits = [
          { kind: 'upsert', text: `${words} 1`, after_segment_id: anchor },
          { kind: 'upsert', text: `${words} 2`, after_segment_id: anchor },
          { kind: 'delete', segment_id: removed },
        ] as const;
        try {
          const saved = await window.calls.api.updateRunTranscript(id, edits, expected);
          return saved.segments.map((segment) => segment.text);
        } catch (failure) {
          // Returned instead of thrown, because an error that leaves the tab loses its `response`
          // on the way.
          return (failure as { response: { data: { code: string } } }).response.data.code;
        }
      },
      [run_id, revision, segments[500]!.segment_id, segments[3]!.segment_id, text] as const,
    );

  // Both tabs read before either saves, so they hold the same revision. The first save makes the
  // second tab's copy outdated.
  const [copy, otherCopy] = [await read(tab), await read(other)];
  const texts = copy.segments.map(({ text }) => text);
  // Segment 3 is gone, so 0 to 2 are followed by 4 to 500. Then come the two new ones behind
  // anchor 500, and the rest from 501 on.
  const expected = [...texts.slice(0, 3), ...texts.slice(4, 501), 'First 2', 'First 1', ...texts.slice(501)];
  expect(await save(tab, copy, 'First')).toEqual(expected);
  expect(await save(other, otherCopy, 'Second')).toBe('MOMENT_TRANSCRIPT_CONFLICT');
  expect((await read(other)).segments.map(({ text }) => text)).toEqual(expected);
});

test('the memory answers with references that lead to moments', async ({ tab }) => {
  const { answer, pieces, opened, kept } = await tab.evaluate(async () => {
    const { api } = window.calls;
    const deltas: string[] = [];
    const found = await api.chatWithProfileStream(
      'What did we say about the map picker?',
      undefined,
      (text) => deltas.push(text),
    );
    const ids = found.references.map(({ external_id }) => Number(external_id));
    // `Promise.all` keeps the order of the ids, so `opened[index]` below is the moment of the
    // reference with the same index.
    const moments = await Promise.all(ids.map((id) => api.getMoment(id, ['transcript'])));
    const { messages } = await api.getChatSessionMessages(found.session_id);
    return { answer: found, pieces: deltas, opened: moments, kept: messages };
  });
  expect(answer.references.length).toBeGreaterThan(0);
  // The pieces that came in one by one make up the final answer, with nothing lost or doubled.
  expect(pieces.join('')).toBe(answer.answer);
  for (const [index, { content }] of answer.references.entries()) {
    // Takes the shortest text between curly quotes, also across line breaks. It is compared up to
    // its first full stop, question mark or exclamation mark.
    const quoted = /“(.+?)”/s.exec(content)![1]!;
    expect(opened[index]!.transcript_text).toContain(quoted.split(/[.?!]/)[0]);
  }
  expect(kept.map(({ role }) => role)).toEqual(['user', 'assistant']);
});

test('an accepted suggestion becomes what it proposed', async ({ tab }) => {
  const { suggestion, accepted, todos, left } = await tab.evaluate(async () => {
    const { api } = window.calls;
    const { items } = await api.listSuggestions({ kind: 'user_todo' });
    const wanted = items[0]!;
    // The etag ties the acceptance to the state that was read.
    const result = await api.acceptSuggestions([
      { suggestion_id: wanted.suggestion_id, expected_etag: wanted.etag },
    ]);
    return {
      suggestion: wanted,
      accepted: result,
      todos: (await api.listTodos({ limit: 100 })).items,
      left: (await api.listSuggestions({ suggestion_ids: [wanted.suggestion_id] })).items,
    };
  });
  expect(accepted.skipped).toEqual([]);
  expect(accepted.accepted).toHaveLength(1);
  expect(todos.map(({ title }) => title)).toContain(suggestion.todo?.title);
  // Asked for by its own id, the accepted suggestion no longer comes back.
  expect(left).toEqual([]);
});

test('a run is followed to its end, also when the connection breaks in between', async ({ tab, service }) => {
  const { orderFaults } = clientOf(service.origin);
  await orderFaults({ next: { 'run-waits': 2 } });
  // Listens before the run is started, so that the first frame can't be missed.
  const firstEvent = new Promise((heard) => {
    tab.on('websocket', (socket) => socket.on('framereceived', heard));
  });
  // Not awaited yet: the run is followed in the tab while the test breaks the connection from
  // outside.
  const following = tab.evaluate(async () => {
    const { api, followRun } = window.calls;
    const { moments } = await api.listMoments({ query: 'Route book' });
    await api.processMoment(moments[0]!.id);
    const heard = await followRun(moments[0]!.id);
    return { heard, detail: await api.getMoment(moments[0]!.id, ['document']) };
  });
  await firstEvent;
  // Sent after the first event was heard, so the break falls into a connection in use. 1006 is the
  // WebSocket code for a connection that ended without a closing handshake.
  await orderFaults({ dropSockets: { path: '/api/v1/ws/moments/', code: 1006 } });
  const { heard, detail } = await following;
  expect(heard.map(({ event }) => event).at(-1)).toBe('completed');
  const sequences = heard.map(({ sequence }) => sequence);
  // Counts up by one from wherever it began, such as 4, 5, 6. An event lost or repeated at the
  // break would disturb the row.
  expect(sequences).toEqual(sequences.map((_, index) => sequences[0]! + index));
  expect(detail.moment.status).toBe('done');
  expect(detail.summary_document?.sections.length).toBeGreaterThan(0);
});

test('an uploaded file comes back as it was', async ({ tab }) => {
  const isSame = await tab.evaluate(async () => {
    const { api, uploadMomentAsset } = window.calls;
    // Bytes from 0 to 250 in a pattern that repeats after 251: index 16 gives 256 % 251 = 5.
    // Blocks whose size is a power of two don't line up with it, so exchanged ones would show.
    const content = new Uint8Array(3_000_000).map((_, index) => (index * index) % 251);
    const file = new File([content], '地图 & route.bin', { type: 'application/octet-stream' });
    const { id: assetId } = await uploadMomentAsset(file, 'file');
    const sources = [{ type: 'file', asset_id: assetId }] as const;
    const moment = await api.createMoment({ title: 'A file', type: 'file', sources: [...sources] });
    const { asset_id } = (await api.getMoment(moment.id)).sources[0]!;
    const { download_url } = await api.getMomentAssetDownload(asset_id!);
    const answer = await fetch(download_url);
    const received = new Uint8Array(await answer.arrayBuffer());
    // Compared in the tab, to spare sending three million bytes to the test. The length is checked
    // too, since a file cut short would still match byte by byte.
    return received.length === content.length && received.every((byte, index) => byte === content[index]);
  });
  expect(isSame).toBe(true);
});
