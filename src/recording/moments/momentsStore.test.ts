import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MomentDetailRecord, MomentRecord } from '../../api/records/moment';
import type { SummaryRunRecord } from '../../api/records/summaryRun';
import { api } from '../../core/http/api';
import { startLanguage } from '../../core/language/i18n';
import { resetSessionState } from '../../core/session/generation';
import { installMomentsStore, useMomentsStore } from './momentsStore';
import { followMomentStream } from './stream';

vi.mock('../../core/http/api', () => ({
  api: {
    getSummaryCapabilities: vi.fn(async () => ({ max_transcript_segments_per_page: 2 })),
    listMoments: vi.fn(),
    getMoment: vi.fn(),
    getSummaryRun: vi.fn(),
    getRunTranscript: vi.fn(),
    processMoment: vi.fn(),
    regenerateMomentSummary: vi.fn(),
    updateMoment: vi.fn(),
  },
}));
vi.mock('./stream', async (original) => ({
  ...(await original<typeof import('./stream')>()),
  followMomentStream: vi.fn(),
}));
vi.mock('../segments/leftBehind', () => ({ discardRecordingsOfMoment: vi.fn() }));

const service = vi.mocked(api);
const stream = vi.mocked(followMomentStream);
const store = () => useMomentsStore.getState();
installMomentsStore();

function moment(id: number, fields: Partial<MomentRecord> = {}): MomentRecord {
  const time = '2026-03-01T08:00:00Z';
  return {
    id,
    title: `Moment ${id}`,
    type: 'conversation',
    status: 'done',
    transcript_revision: 1,
    transcript_user_edited: false,
    created_at: time,
    updated_at: time,
    ...fields,
  };
}

function detail(of: MomentRecord, fields: Partial<MomentDetailRecord> = {}): MomentDetailRecord {
  return {
    moment: of,
    sources: [],
    summary_document: null,
    transcript_text: 'Hello.',
    editable_transcript: null,
    live_summary_markdown: null,
    recording: null,
    warnings: [],
    ...fields,
  };
}

function run(status: SummaryRunRecord['status'], fields: Partial<SummaryRunRecord> = {}): SummaryRunRecord {
  const progress = {
    stage: 'summarizing',
    detail: 'unspecified',
    processed_duration_ms: 0,
    total_duration_ms: 0,
    processed_bytes: 50,
    total_bytes: 200,
    completed_units: 0,
    total_units: 0,
  } as const;
  return { run_id: 'run', status, document_revision: 1, progress, ...fields };
}

const document = (title: string) => ({ document_id: 'd', title, revision: 1, sections: [] });
const page = (moments: MomentRecord[], total = moments.length) => ({
  moments,
  total,
  has_more: total > moments.length,
});

beforeEach(() => {
  vi.resetAllMocks();
  vi.useFakeTimers();
  service.getSummaryCapabilities.mockResolvedValue(undefined!);
  service.getMoment.mockImplementation(async (id) => detail(moment(id)));
});
afterEach(async () => {
  await resetSessionState('signed-out');
  vi.useRealTimers();
});

test('a reload keeps what is known better here, and the pages read so far', async () => {
  const preview = { status: 'processing', transcript_preview: 'Hello' } as const;
  service.listMoments.mockResolvedValueOnce(page([moment(9), moment(8), moment(7)], 5));
  await store().loadMoments();
  service.listMoments.mockResolvedValueOnce({ ...page([moment(7), moment(6), moment(5)]), total: 5 });
  await store().loadMoreMoments();
  expect(store().moments.map(({ id }) => id)).toEqual([9, 8, 7, 6, 5]);
  expect(store().hasMoreMoments).toBe(false);

  useMomentsStore.setState(({ moments }) => ({
    moments: moments.map((row) => (row.id === 7 ? { ...row, ...preview } : row)),
  }));
  service.listMoments.mockResolvedValueOnce(
    page([moment(9, { status: 'processing' }), moment(7, { status: 'processing' })], 4),
  );
  await Promise.all([store().loadMoments(), store().loadMoments()]);
  expect(service.listMoments).toHaveBeenCalledTimes(3);
  expect(store().moments.map(({ id, status }) => `${id} ${status}`)).toEqual([
    '9 done',
    '7 processing',
    '6 done',
    '5 done',
  ]);
  expect(store().moments[1]!.transcript_preview).toBe('Hello');
});

test('a list that could not be read is read from its beginning, though a new moment stands there already', async () => {
  service.listMoments.mockRejectedValueOnce(new Error('away'));
  await store().loadMoments();
  useMomentsStore.setState({ moments: [moment(9)] });
  service.listMoments.mockResolvedValue(page([moment(9), moment(8)]));
  await store().loadMoreMoments();
  expect(store().moments.map(({ id }) => id)).toEqual([9, 8]);
});

test('titles of minutes are asked for once a state of their moment, where nobody has named it', async () => {
  const row = moment(1, { summary_run_id: 'run', title: 'IMG_2031.jpg' });
  service.getMoment.mockRejectedValueOnce(new Error('away'));
  service.getMoment.mockResolvedValue(detail(row, { summary_document: document(' Tides ') }));
  for (const title of [undefined, 'Tides', 'Tides']) {
    const named = ['Renamed on the phone', 'Budget with Anna.m4a'];
    service.listMoments.mockResolvedValueOnce(
      page([row, ...named.map((name, index) => moment(2 + index, { summary_run_id: 'run', title: name }))]),
    );
    await store().loadMoments();
    await vi.advanceTimersByTimeAsync(200);
    expect(store().timelineAiTitles).toEqual(title ? { 1: title } : {});
  }
  expect(service.getMoment).toHaveBeenCalledTimes(2);
});

test('nothing of a moment shows once another one was opened', async () => {
  let answer!: (detail: MomentDetailRecord) => void;
  service.getMoment.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const first = store().loadMoment(1);
  await vi.advanceTimersByTimeAsync(0);
  await store().loadMoment(2);
  answer(detail(moment(1, { summary_run_id: 'run' })));
  await first;
  expect(store().currentDetail?.moment.id).toBe(2);
  expect(service.getSummaryRun).not.toHaveBeenCalled();
});

test('a moment in the making is followed, by asking where its stream fails', async () => {
  const making = moment(1, { status: 'processing', summary_run_id: 'run' });
  service.getMoment.mockResolvedValueOnce(detail(making));
  service.getSummaryRun.mockResolvedValueOnce(run('running'));
  stream.mockRejectedValueOnce(new Error('closed'));
  const load = store().loadMoment(1);
  await vi.waitFor(() => expect(store().summaryJobs[1]).toMatchObject({ percent: 25, determinate: true }));

  service.getSummaryRun.mockResolvedValueOnce(
    run('failed', { error: { message: 'Too quiet', retryable: false } }),
  );
  await vi.advanceTimersByTimeAsync(1500);
  await load;
  expect(store()).toMatchObject({ summaryJobs: {}, progressiveSummaries: {}, error: 'Too quiet' });
});

test('minutes name a recording that nobody named', async () => {
  await startLanguage('zh');
  const named = async (title: string) => {
    useMomentsStore.setState({ moments: [moment(1, { title })] });
    service.processMoment.mockResolvedValueOnce(run('completed'));
    service.getMoment.mockResolvedValueOnce(
      detail(moment(1, { title }), { summary_document: document('Tides') }),
    );
    service.updateMoment.mockResolvedValue(moment(1, { title: 'Tides' }));
    await store().processMoment(1);
    return store().moments[0]!.title;
  };
  expect(await named('录音 · 09:30')).toBe('Tides');
  expect(await named('录音 · 9:30')).toBe('录音 · 9:30');
  expect(await named('My own')).toBe('My own');
});

test('a failed making marks its moment with the trace, and leaves no progress', async () => {
  useMomentsStore.setState({ moments: [moment(1)] });
  const failure = { response: { status: 500, data: { message: 'Broken', traceId: 'ab12' } } };
  service.processMoment.mockRejectedValueOnce(failure);
  await expect(store().processMoment(1)).rejects.toBe(failure);
  expect(store().moments[0]!.processing_error).toEqual({
    message: 'Broken',
    retryable: false,
    trace_id: 'ab12',
  });
  expect(store().summaryJobs).toEqual({});
});

test('new minutes rest on the transcript as another window has left it', async () => {
  const conflict = {
    response: { status: 409, data: { code: 'MOMENT_TRANSCRIPT_CONFLICT', message: 'Changed' } },
  };
  service.regenerateMomentSummary.mockRejectedValueOnce(conflict).mockResolvedValueOnce(run('completed'));
  service.getMoment.mockResolvedValue(detail(moment(1, { transcript_revision: 5 })));
  await store().regenerateMomentSummary(1, 4);
  expect(service.regenerateMomentSummary.mock.calls).toEqual([
    [1, 4],
    [1, 5],
  ]);
});

test('a recorded moment is read until its words and its sound are there', async () => {
  service.getMoment.mockResolvedValueOnce(
    detail(moment(3, { status: 'processing' }), { transcript_text: null }),
  );
  service.getMoment.mockResolvedValueOnce(detail(moment(3)));
  const recording = { download_url: 'https://x' } as MomentDetailRecord['recording'];
  service.getMoment.mockResolvedValueOnce(detail(moment(3), { recording }));
  const watched = store().watchRecordedMoment(3, 'Hello');
  await vi.advanceTimersByTimeAsync(0);
  expect(store().moments[0]).toMatchObject({ id: 3, transcript_preview: 'Hello' });
  await vi.advanceTimersByTimeAsync(1500);
  expect((await watched)?.recording).toBe(recording);
});

test('a transcript that fills its page may go on behind it', async () => {
  vi.resetModules();
  service.getSummaryCapabilities.mockResolvedValue({
    transcript_editing_supported: true,
    max_transcript_segments_per_page: 2,
  } as never);
  const { fetchMomentDetail } = await import('./momentDetail');
  const segment = (text: string) => ({ segment_id: text, text, start_ms: 0, origin: 'generated' as const });
  const transcript = (...texts: string[]) => ({
    run_id: 'run',
    segments: texts.map(segment),
    revision: 4,
    etag: '',
    user_edited: false,
  });
  const opened = moment(1, { summary_run_id: 'run' });
  service.getRunTranscript.mockResolvedValue(transcript('a', 'b', 'c'));
  service.getMoment.mockResolvedValueOnce(detail(opened, { editable_transcript: transcript('a', 'b') }));
  expect((await fetchMomentDetail(1)).editable_transcript?.segments).toHaveLength(3);
  service.getMoment.mockResolvedValueOnce(detail(opened, { editable_transcript: transcript('a') }));
  expect((await fetchMomentDetail(1)).editable_transcript?.segments).toHaveLength(1);
});
