import { create } from '@bufbuild/protobuf';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import { SummarizeDocumentSchema } from '../../src/schema/gen/summary/v1/document_pb';
import { TranscriptSegmentSchema } from '../../src/schema/gen/summary/v1/transcript_pb';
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
    sources: [{ type: 'SOURCE_TYPE_AUDIO', text: 'Mei: The sea comes back.\nTwice a day.', sizeBytes: '3' }],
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
