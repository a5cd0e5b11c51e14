// A goal as its form holds it: all of it text, the way it is typed.
import type { GoalInput } from '../../../api/memory';
import type { GoalKind, GoalStatus, ProfileGoalRecord } from '../../../api/records/profile';

export const goalKinds = ['one_time', 'habit', 'milestone'] as const satisfies GoalKind[];
export const goalStatuses = ['active', 'paused', 'completed'] as const satisfies GoalStatus[];

export interface GoalFields {
  title: string;
  description: string;
  kind: (typeof goalKinds)[number];
  status: GoalStatus;
  current: string;
  target: string;
  unit: string;
}

/** The largest number that the service can keep. */
const largestProgress = 2 ** 31 - 1;

export function goalFields(goal?: ProfileGoalRecord): GoalFields {
  return {
    title: goal?.title ?? '',
    description: goal?.description ?? '',
    kind: goalKinds.find((kind) => kind === goal?.kind) ?? 'one_time',
    status: goal?.status ?? 'active',
    current: String(goal?.progress_current ?? 0),
    target: String(goal?.progress_target ?? 0),
    unit: goal?.progress_unit ?? '',
  };
}

/** What to save, or nothing when the progress makes no sense. */
export function goalInput({
  title,
  description,
  kind,
  status,
  ...progress
}: GoalFields): GoalInput | undefined {
  const current = Number(progress.current);
  const target = Number(progress.target);
  const isCount = (value: number) => Number.isInteger(value) && value >= 0 && value <= largestProgress;
  if (!isCount(current) || !isCount(target) || (target > 0 && current > target)) return undefined;
  return {
    title: title.trim(),
    description: description.trim() || undefined,
    kind,
    status,
    progress_current: current,
    progress_target: target,
    progress_unit: progress.unit.trim() || undefined,
  };
}

/** In percent; none for a goal that isn't counted. */
export function goalProgress({
  progress_current = 0,
  progress_target = 0,
}: ProfileGoalRecord): number | undefined {
  if (progress_target <= 0) return undefined;
  return Math.min(100, Math.round((progress_current / progress_target) * 100));
}
