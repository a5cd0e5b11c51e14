import { create } from '@bufbuild/protobuf';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import { MomentStatus, MomentType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { SummarizeDocumentSchema } from '../../src/schema/gen/summary/v1/document_pb';
import { TranscriptSegmentSchema } from '../../src/schema/gen/summary/v1/transcript_pb';
import { askAs } from '../accessTesting';
import { startTestService, type TestService } from '../testing';
import { uploadFile } from '../uploads/testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

async function shareRecording(request: object = {}) {
  const { accessToken } = await service.signIn();
  const asset = await uploadFile(service, accessToken, {
    content: Uint8Array.of(1, 2, 3),
    filename: 'talk.webm',
    mimeType: 'audio/webm',
    kind: 'audio',
  });
  const moment = await service.call(
    'POST /moments',
    {
      title: 'Tides',
      type: 'MOMENT_TYPE_CONVERSATION',
      sources: [{ asset_id: asset.id, type: 'SOURCE_TYPE_AUDIO' }],
    },
    accessToken,
  );
  const { id, summaryRunId } = moment.body.moment;
  const speaker = { speakerId: '1', displayName: 'Mei', subject: SpeakerSubject.SELF };
  const { runs } = service.areas;
  service.database.transaction(() => {
    runs.transcripts.keep(Number(id), [
      create(TranscriptSegmentSchema, { segmentId: '1', text: 'The sea comes back.', speaker }),
      create(TranscriptSegmentSchema, { segmentId: '2', text: 'Twice a day.', speaker }),
      create(TranscriptSegmentSchema, { segmentId: '3', text: 'Really?' }),
      create(TranscriptSegmentSchema, { segmentId: '4', text: 'Ask the moon.', speaker }),
    ]);
    runs.keepMinutes(summaryRunId, create(SummarizeDocumentSchema, { title: 'About tides' }), '');
  })();
  const share = await service.call('POST /shares', { moment_id: id, ...request }, accessToken);
  return { id, ...share.body } as { id: string; token: string; url: string; expiresAt: string };
}

test('anyone who has the link reads the minutes and the words, and gets no address of a file', async () => {
  const { id, token, url } = await shareRecording({ channel: 'wechat' });
  expect(url).toBe(`${service.origin}/share/${token}`);
  expect(token.length).toBeGreaterThan(30);
  const { status, body } = await service.call(`GET /shares/${token}`, undefined, 'a stale token');
  expect(status).toBe(200);
  expect(body).toMatchObject({ channel: 'wechat', document: { title: 'About tides' } });
  expect(body.moment).toMatchObject({
    id,
    title: 'Tides',
    sources: [
      {
        type: 'SOURCE_TYPE_AUDIO',
        text: 'Mei: The sea comes back.\nTwice a day.\n– Really?\nMei: Ask the moon.',
        sizeBytes: '3',
      },
    ],
  });
  expect(JSON.stringify(body)).not.toMatch(/parlevo:|http|assetId|SELF/);
});

test('a link ends when it was meant to, after a month otherwise', async () => {
  const soon = new Date(Date.now() + 60_000).toISOString();
  const [short, usual] = [await shareRecording({ expires_at: soon }), await shareRecording()];
  const readAfter = async (ms: number, { token }: { token: string }) => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + ms });
    const { status, body } = await service.call(`GET /shares/${token}`);
    vi.useRealTimers();
    return status === 200 ? 'open' : body.code;
  };
  expect(await readAfter(50_000, short)).toBe('open');
  expect(await readAfter(61_000, short)).toBe('SHARE_NOT_FOUND');
  expect(await readAfter(61_000, usual)).toBe('open');
  expect(await readAfter(31 * 24 * 60 * 60 * 1000, usual)).toBe('SHARE_NOT_FOUND');
});

describe('after a correction, others read in the old minutes', () => {
  const [tom, boat, tickets] = ['We will let Tom go.', 'The boat leaves at nine.', 'I will buy the tikets.'];
  /** As a language model writes them: in other words. */
  const [leaving, departure, purchase] = ['A colleague has to leave', 'Departure: 9:00', 'Buy the tikets'];
  const summary = 'One person fewer on board.';
  const change = (segment_id: string, text: string) => ({ upsert: { segment_id, text } });

  /** Answers what strangers read once all edits are saved, one after the other. */
  async function readAfter(edits: object[]) {
    const owner = await service.signIn();
    const call = askAs(service, owner);
    const { moments, runs } = service.areas;
    const { id } = moments.create({ userId: owner.userId, title: tom, type: MomentType.CONVERSATION });
    runs.transcripts.keep(id, [
      create(TranscriptSegmentSchema, { segmentId: 'a', text: `${tom} ${boat}` }),
      create(TranscriptSegmentSchema, { segmentId: 'b', text: tickets }),
    ]);
    const { runId } = await call(`POST /moments/${id}:process`, {});
    await expect.poll(() => moments.find(id)?.status).toBe(MomentStatus.DONE);
    const decision = (title: string, segmentId: string, text: string) => ({
      title,
      sources: [{ text, locator: { case: 'transcriptRange' as const, value: { segmentId } } }],
    });
    const decisions = [
      decision(leaving, 'a', tom),
      decision(departure, 'a', boat),
      decision(purchase, 'b', tickets),
    ];
    const template = { case: 'decisionsTemplate' as const, value: { decisions } };
    const document = create(SummarizeDocumentSchema, { title: tom, templates: [{ template }] });
    runs.keepMinutes(runId, document, '');
    moments.change(id, { title: tom, summary });

    const { token } = await call('POST /shares', { moment_id: id });
    for (const [index, edit] of edits.entries())
      await call(`PATCH /summary/runs/${runId}/transcript`, {
        edits: [edit],
        expected_transcript_revision: index + 1,
      });
    const own = await call(`GET /summary/documents/${runId}`);
    expect(own.document.templates[0].decisionsTemplate.decisions).toHaveLength(3);
    const { moment, document: shared } = (await service.call(`GET /shares/${token}`)).body;
    const left: { title: string }[] = shared.templates?.[0].decisionsTemplate.decisions ?? [];
    return [moment.title, moment.summary, ...left.map(({ title }) => title)];
  }

  const all = [tom, summary, leaving, departure, purchase];
  test.each([
    ['nothing of a deleted line', [{ delete_segment_id: 'a' }], [undefined, undefined, purchase]],
    ['nothing of a deleted sentence', [change('a', boat)], [undefined, undefined, departure, purchase]],
    [
      'nothing of a deleted name',
      [change('a', `We will let somebody go. ${boat}`)],
      [undefined, undefined, departure, purchase],
    ],
    ['everything where a word was misspelt', [change('b', 'I will buy the tickets.')], all],
    [
      'everything where a line was cut in two',
      [{ upsert: { text: boat }, after_segment_id: 'a' }, change('a', tom)],
      all,
    ],
    ['everything where the words are back', [change('a', boat), change('a', `${tom} ${boat}`)], all],
  ])('%s', async (_what, edits, expected) => {
    expect(await readAfter(edits)).toEqual(expected);
  });
});
