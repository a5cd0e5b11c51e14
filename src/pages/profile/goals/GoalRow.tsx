/*
 * Shows one goal as a list row with its status, its progress and the buttons that act on it. The
 * row keeps no copy of the goal: a click goes out through a callback, and the new status appears
 * when the parent passes a changed goal. Deleting first goes through a confirmation that the row
 * itself renders. While a change of state is pending, the two status buttons are marked busy, and
 * Edit and Delete are disabled.
 */
import { Circle, CircleCheck, Pause, Pencil, Play, Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { GoalState } from '../../../api/memory';
import type { ProfileGoalRecord } from '../../../api/records/profile';
import { IconButton } from '../../../core/ui/IconButton';
import { Spinner } from '../../../core/ui/Spinner';
import { useConfirm } from '../../../core/ui/useConfirm';
import { goalProgress } from './goalForm';
import '../items.css';

interface GoalRowProps {
  goal: ProfileGoalRecord;
  /** Its state is being changed. */
  pending: boolean;
  /**
   * Gets just the status from this row, as the change to make and not as a whole goal.
   */
  onUpdate: (fields: GoalState) => void;
  onEdit: () => void;
  onDelete: () => void;
}

/**
 * A goal without an etag can be read but not changed here: its status buttons are disabled, and
 * Edit and Delete are left out altogether.
 */
export function GoalRow({ goal, pending, onUpdate, onEdit, onDelete }: GoalRowProps) {
  const { t } = useTranslation();
  const [confirm, confirmDialog] = useConfirm();
  // A goal without a status counts as active, so the class name, the labels and both status
  // buttons agree on one value.
  const { title, description, etag, status = 'active' } = goal;
  // The mark switches between completed and active, so reopening a completed goal makes it active
  // even if it was paused before. Pausing is offered only while the goal isn't completed.
  const isCompleted = status === 'completed';
  const isPaused = status === 'paused';
  const Mark = isCompleted ? CircleCheck : Circle;

  // Waits for the answer and calls onDelete only on a yes. The question can appear only because
  // confirmDialog is rendered at the end of the row, so the two have to stay together.
  async function askAndDelete() {
    const isSure = await confirm({
      title: t('profile.deleteGoalConfirm'),
      description: title,
      confirmLabel: t('common.delete'),
      danger: true,
    });
    if (isSure) onDelete();
  }

  return (
    <li className={`pv-goal is-${status}`}>
      <IconButton
        aria-description={title}
        className="pv-goal__mark"
        label={t(isCompleted ? 'profile.markGoalActive' : 'profile.markGoalComplete')}
        disabled={!etag}
        busy={pending}
        onClick={() => onUpdate({ status: isCompleted ? 'active' : 'completed' })}
      >
        {pending ? <Spinner size={18} /> : <Mark size={20} aria-hidden="true" />}
      </IconButton>
      <div className="pv-item-head">
        <p className="pv-goal__title">{title}</p>
        <p className="pv-goal__status">{t(`labels.goalStatus.${status}`)}</p>
      </div>
      <div className="pv-item-actions">
        {!isCompleted && (
          <IconButton
            aria-description={title}
            label={t(isPaused ? 'profile.resumeGoal' : 'profile.pauseGoal')}
            disabled={!etag}
            busy={pending}
            onClick={() => onUpdate({ status: isPaused ? 'active' : 'paused' })}
          >
            {isPaused ? <Play size={16} aria-hidden="true" /> : <Pause size={16} aria-hidden="true" />}
          </IconButton>
        )}
        {etag && (
          <>
            <IconButton aria-description={title} label={t('common.edit')} disabled={pending} onClick={onEdit}>
              <Pencil size={16} aria-hidden="true" />
            </IconButton>
            <IconButton
              aria-description={title}
              label={t('common.delete')}
              disabled={pending}
              onClick={() => void askAndDelete()}
            >
              <Trash2 size={16} aria-hidden="true" />
            </IconButton>
          </>
        )}
      </div>
      {description && <p className="pv-goal__description">{description}</p>}
      <GoalProgress goal={goal} />
      {confirmDialog}
    </li>
  );
}

/**
 * Draws nothing for a goal without a target above 0. With 1 of 3 the bar is 33% wide; with 5 of 4
 * it stops at 100%, while the text still says 5/4. The bar is hidden from screen readers, as the
 * text beside it gives the same numbers.
 */
function GoalProgress({ goal }: { goal: ProfileGoalRecord }) {
  const percent = goalProgress(goal);
  if (percent === undefined) return null;
  const { progress_current, progress_target, progress_unit } = goal;
  return (
    <p className="pv-goal__progress">
      <span className="pv-goal__bar" aria-hidden="true">
        <span style={{ width: `${percent}%` }} />
      </span>
      <span className="pv-clock">
        {progress_current}/{progress_target}
        {progress_unit && ` ${progress_unit}`}
      </span>
    </p>
  );
}
