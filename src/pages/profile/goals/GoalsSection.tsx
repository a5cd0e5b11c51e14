/*
 * Lists the goals of the profile and connects each row to the store. Creating and editing share
 * one dialog below the list: edit opens it with a goal or without one, and close ends it. State
 * changes and deletions go straight from a row to the store, by goal id. More rows come through
 * useVisibleRows, which is given the store's loadMoreGoals.
 */
import { Flag } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProfileGoalRecord } from '../../../api/records/profile';
import { useSuccession } from '../../../core/ui/useSuccession';
import { goalList } from '../../../memory/profile/profileLists';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { FirstItemButton, LoadMoreRow, NewItemButton } from '../editing/listControls';
import { useEditing } from '../editing/useEditing';
import { useVisibleRows } from '../editing/useVisibleRows';
import { ProfileSection } from '../ProfileCard';
import { GoalDialog } from './GoalDialog';
import { goalFields } from './goalForm';
import { GoalRow } from './GoalRow';

export function GoalsSection({ goals }: { goals: readonly ProfileGoalRecord[] }) {
  const { t } = useTranslation();
  const { goalsCursor, loadingMoreGoals, updatingGoalIds, loadMoreGoals, updateGoalState, deleteGoal } =
    useProfileStore();
  const { hasMore } = goalsCursor;
  // Uses the same goalFields as the dialog's form, so both turn a stored goal into text in the
  // same way, for instance a missing target into "0".
  const { editing, edit, close } = useEditing({
    kind: 'goal',
    items: goals,
    hasMore,
    idOf: goalList.idOf,
    fieldsOf: goalFields,
  });
  // The ref belongs to the list itself, whose tabIndex of -1 lets code focus it without making it
  // a stop for the Tab key.
  const rows = useSuccession<HTMLUListElement>(goals.length);
  // Only list.visible is rendered, while the button for a first goal depends on all the goals
  // passed in.
  const list = useVisibleRows({ rows: goals, hasMore, loadMore: loadMoreGoals });

  return (
    <ProfileSection
      id="profile-goals"
      icon={Flag}
      title={t('profile.goalsTitle')}
      action={<NewItemButton label={t('profile.newGoal')} onClick={() => void edit()} />}
    >
      {goals.length === 0 && (
        <FirstItemButton
          label={t('profile.goalsEmpty')}
          hint={t('profile.goalTitlePlaceholder')}
          onClick={() => void edit()}
        />
      )}
      <ul ref={rows} tabIndex={-1} aria-label={t('profile.goalsTitle')} className="pv-profile-list">
        {list.visible.map((goal) => (
          <GoalRow
            key={goal.goal_id}
            goal={goal}
            pending={updatingGoalIds.includes(goal.goal_id)}
            onUpdate={(fields) => void updateGoalState(goal.goal_id, fields)}
            onEdit={() => void edit(goal)}
            onDelete={() => void deleteGoal(goal.goal_id)}
          />
        ))}
      </ul>
      <LoadMoreRow show={list.isMore} loading={loadingMoreGoals} onClick={() => void list.showMore()} />
      <GoalDialog editing={editing} onClose={close} />
    </ProfileSection>
  );
}
