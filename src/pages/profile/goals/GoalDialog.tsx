/*
 * Edits one goal, new or stored, in a sheet. The editing object handed in says whether the sheet
 * is open, which goal it is about and what draft there is, while the form holds every value as
 * text. A save turns that text into an input through goalInput and passes it to the profile store;
 * only when the store reports success is the unsaved text dropped and the sheet closed.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProfileGoalRecord } from '../../../api/records/profile';
import { UnsavedField } from '../../../core/unsaved/UnsavedField';
import { useUnsavedForm } from '../../../core/unsaved/useUnsavedForm';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { EditChoice } from '../editing/EditChoice';
import { EditForm } from '../editing/EditForm';
import { ProfileSheet } from '../editing/ProfileSheet';
import type { Editing } from '../editing/useEditing';
import { goalFields, goalInput, goalKinds, goalStatuses, type GoalFields } from './goalForm';

const longestTitle = 512;
const longestUnit = 32;

interface GoalDialogProps {
  editing: Editing<ProfileGoalRecord, GoalFields>;
  onClose: () => void;
}

/**
 * The form is keyed by round, so a new round mounts a new form and its error flag starts out
 * cleared instead of staying from the round before.
 */
export function GoalDialog({ editing, onClose }: GoalDialogProps) {
  const { t } = useTranslation();
  return (
    <ProfileSheet
      open={editing.isOpen}
      onClose={onClose}
      title={t(editing.isNew ? 'profile.newGoal' : 'profile.editGoal')}
    >
      <GoalForm key={editing.round} editing={editing} onClose={onClose} />
    </ProfileSheet>
  );
}

function GoalForm({ editing: { item: goal, isNew, subject, draft }, onClose }: GoalDialogProps) {
  const { t } = useTranslation();
  const fields = useUnsavedForm(subject, goalFields(goal), draft);
  const { form, discard } = fields;
  const [isInvalid, setInvalid] = useState(false);

  // Serves both Cancel and a successful save, as neither needs the unsaved text any longer.
  function finish() {
    discard();
    onClose();
  }

  async function save(element: HTMLFormElement) {
    // A number field hides from its value what is no number.
    const input = element.querySelector('input[type=number]:invalid') ? undefined : goalInput(form);
    // Set on each try, so an earlier error goes away once the progress is valid, before the store
    // has answered. A progress of 5 of 3 gives no input: the message shows and nothing is sent.
    setInvalid(!input);
    if (!input) return;
    const { createGoal, updateGoal } = useProfileStore.getState();
    // The key is asked for only when a goal is created. When the store reports failure, the sheet
    // stays open with what was typed.
    const isSaved = await (isNew || !goal
      ? createGoal(input, fields.keyToCreate())
      : updateGoal(goal.goal_id, input));
    if (isSaved) finish();
  }

  // Called as a function rather than rendered as a component: a component defined in here would be
  // a new type on each render, and its input would be remounted and lose focus while typing.
  // Selecting on focus lets the first digit replace the 0 of a new goal.
  const progressField = (name: 'current' | 'target', label: string) => (
    <UnsavedField
      fields={fields}
      name={name}
      label={label}
      kind="number"
      inputMode="numeric"
      min={0}
      step={1}
      onFocus={({ target }) => target.select()}
    />
  );

  // goalInput trims the title but does not refuse an empty one, so this check is what stops a
  // title of nothing but spaces.
  return (
    <EditForm canSave={form.title.trim() !== ''} onSave={(element) => void save(element)} onCancel={finish}>
      <UnsavedField
        fields={fields}
        name="title"
        placeholder={t('profile.goalTitlePlaceholder')}
        autoFocus
        required
        maxLength={longestTitle}
      />
      <UnsavedField
        fields={fields}
        name="description"
        placeholder={t('profile.goalDescPlaceholder')}
        kind="long"
        rows={3}
      />
      <EditChoice
        fields={fields}
        name="kind"
        caption={t('profile.goalKind')}
        values={goalKinds}
        labelOf={(kind) => t(`labels.goalKind.${kind}`)}
      />
      <EditChoice
        fields={fields}
        name="status"
        caption={t('profile.goalStatus')}
        values={goalStatuses}
        labelOf={(status) => t(`labels.goalStatus.${status}`)}
      />
      <div className="pv-goal-form__progress">
        {progressField('current', t('profile.currentProgress'))}
        {progressField('target', t('profile.targetProgress'))}
        <UnsavedField
          fields={fields}
          name="unit"
          label={t('profile.progressUnit')}
          placeholder="times"
          maxLength={longestUnit}
        />
        <p className="pv-profile-sheet__note">{t('profile.progressUnitHint')}</p>
      </div>
      {isInvalid && (
        <p className="pv-field-error" role="alert">
          {t('profile.invalidGoalProgress')}
        </p>
      )}
    </EditForm>
  );
}
