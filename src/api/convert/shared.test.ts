/*
 * Checks `toMomentProgressView` with English labels: which stage is named, how the percentage is
 * bounded and when a message is there.
 */
import { create } from '@bufbuild/protobuf';
import { beforeAll, expect, test, vi } from 'vitest';
import { startLanguage } from '../../core/language/i18n';
import {
  MomentProcessProgressSchema,
  MomentProcessStage,
} from '../../schema/gen/parlevo/v1/moment_stream_pb';
import { RunProgressDetail } from '../../schema/gen/summary/v1/run_pb';
import { toMomentProgressView } from './shared';

beforeAll(async () => {
  vi.stubGlobal('document', { documentElement: {} });
  await startLanguage('en');
});

test('the progress of a moment: the finer stage wins, counted units replace the message, the bar stays in its bounds', () => {
  // The coarse stage is summarizing unless a case overrides it.
  const view = (progress: object) =>
    toMomentProgressView(
      create(MomentProcessProgressSchema, { stage: MomentProcessStage.SUMMARIZING, ...progress }),
    );
  const shown = { determinate: true, regenerating: false };

  expect(view({ percent: 140, message: 'soon' })).toStrictEqual({
    ...shown,
    stage: 'Summarizing',
    percent: 100,
    message: 'soon',
  });
  // The detail replaces "Summarizing", and 1 of 3 units gives "1/3" in place of "soon".
  expect(
    view({
      percent: -5,
      detail: RunProgressDetail.WRITING_SUMMARY,
      completedUnits: 1,
      totalUnits: 3,
      message: 'soon',
    }),
  ).toStrictEqual({ ...shown, stage: 'Writing summary', percent: 0, message: '1/3' });
  // Stage 99 has no name and gets the general label. Strict equality also proves that the empty
  // message leaves no key.
  expect(view({ stage: 99 })).toStrictEqual({ ...shown, stage: 'Processing', percent: 0 });
});
