// How far a run is: for those who ask, and for those who follow the moment's stream.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampNow } from '@bufbuild/protobuf/wkt';
import {
  MomentProcessStage,
  StreamMomentResponseSchema,
} from '../../src/schema/gen/parlevo/v1/moment_stream_pb';
import { RunProgressDetail, RunProgressSchema, RunStage } from '../../src/schema/gen/summary/v1/run_pb';
import type { Service } from '../pieces';
import { momentTopic, type RunStore, type StoredRun } from './runs';

type MomentEvent = MessageInitShape<typeof StreamMomentResponseSchema>['event'];

const steps = {
  reading: {
    stage: RunStage.FETCHING_INPUT,
    momentStage: MomentProcessStage.FETCHING_INPUT,
    detail: RunProgressDetail.FETCHING_INPUT,
  },
  transcribing: {
    stage: RunStage.TRANSCRIBING,
    momentStage: MomentProcessStage.TRANSCRIBING,
    detail: RunProgressDetail.TRANSCRIBING,
  },
  summarising: {
    stage: RunStage.SUMMARIZING,
    momentStage: MomentProcessStage.SUMMARIZING,
    detail: RunProgressDetail.WRITING_SUMMARY,
  },
} as const;

/** The percentage at which each begins. Rules write in no time; a language model takes longer than recognising the speech. */
const beginnings = {
  withRules: { reading: 0, transcribing: 2, summarising: 92 },
  withModel: { reading: 0, transcribing: 2, summarising: 20 },
};
const msPerMinute = 60_000;

export type Reporter = ReturnType<typeof createReporter>;

export function createReporter({ database, events, mind }: Service, runs: RunStore) {
  const from = mind ? beginnings.withModel : beginnings.withRules;

  function publish(momentId: number, event: MomentEvent): void {
    events.add(momentTopic(momentId), StreamMomentResponseSchema, (sequence) => ({
      momentId: BigInt(momentId),
      sequence,
      createdAt: timestampNow(),
      event,
    }));
  }

  return {
    publish,
    /** Tells where a run is; `share` says how much of the step is done. Saying the same again costs nothing. */
    report: database.transaction(
      (
        { id, momentId }: StoredRun,
        step: keyof typeof steps,
        { processedMs = 0, totalMs = 0, share = totalMs > 0 ? processedMs / totalMs : 0 } = {},
      ): void => {
        const { stage, momentStage, detail } = steps[step];
        const end = step === 'summarising' ? 100 : from.summarising;
        const percent = Math.floor(from[step] + share * (end - 1 - from[step]));
        const current = runs.find(id)?.run;
        if (!current || (current.progress?.stage === stage && current.progress.percent === percent)) return;
        // In minutes, since that is how people think of a recording.
        const totalUnits = totalMs > msPerMinute ? Math.ceil(totalMs / msPerMinute) : 0;
        const completedUnits = totalUnits && Math.floor(processedMs / msPerMinute);
        const progress = create(RunProgressSchema, {
          stage,
          detail,
          percent,
          processedDurationMs: BigInt(Math.round(processedMs)),
          totalDurationMs: BigInt(Math.round(totalMs)),
          completedUnits,
          totalUnits,
        });
        runs.change(id, { progress });
        const regenerating = current.sourceRunId !== '';
        publish(momentId, {
          case: 'progress',
          value: { stage: momentStage, percent, detail, completedUnits, totalUnits, regenerating },
        });
      },
    ),
  };
}
