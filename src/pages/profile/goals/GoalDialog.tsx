import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProfileGoalRecord } from '../../../api/records/profile';
import { SavedElsewhere } from '../../../core/unsaved/SavedElsewhere';
import { useUnsavedForm } from '../../../core/unsaved/useUnsavedForm';
import { TextArea, TextField } from '../../../core/ui/TextField';
import { createKey } from '../../../core/util/createKey';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { ChoiceChips } from '../editing/ChoiceChips';
import { EditForm } from '../editing/EditForm';
import { ProfileSheet } from '../editing/ProfileSheet';
import type { Editing } from '../editing/useEditing';
import { goalFields, goalInput, goalKinds, goalStatuses, type GoalFields } from './goalForm';

const longestTitle = 512;
const longestUnit = 32;

/** Outlives the page: a goal whose answer was lost is not created again by the next attempt. */
const newGoalKey = createKey();

interface GoalDialogProps {
  editing: Editing<ProfileGoalRecord, GoalFields>;
  onClose: () => void;
}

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
  const { form, change, discard } = fields;
  const [isInvalid, setInvalid] = useState(false);

  function finish() {
    discard();
    onClose();
  }

  async function save(element: HTMLFormElement) {
    // A number field hides from its value what is no number.
    const input = element.querySelector('input[type=number]:invalid') ? undefined : goalInput(form);
    setInvalid(!input);
    if (!input) return;
    const { createGoal, updateGoal } = useProfileStore.getState();
    const isSaved = await (isNew || !goal
      ? createGoal(input, newGoalKey.keyFor(input))
      : updateGoal(goal.goal_id, input));
    if (!isSaved) return;
    if (isNew) newGoalKey.renew();
    finish();
  }

  const progressField = (name: 'current' | 'target', label: string) => (
    <div>
      <TextField
        type="number"
        inputMode="numeric"
        min={0}
        step={1}
        label={label}
        value={form[name]}
        onChange={({ target }) => change({ [name]: target.value })}
        onFocus={({ target }) => target.select()}
      />
      <SavedElsewhere fields={fields} name={name} />
    </div>
  );

  return (
    <EditForm canSave={form.title.trim() !== ''} onSave={(element) => void save(element)} onCancel={finish}>
      <div>
        <TextField
          autoFocus
          required
          maxLength={longestTitle}
          aria-label={t('profile.goalTitlePlaceholder')}
          placeholder={t('profile.goalTitlePlaceholder')}
          value={form.title}
          onChange={({ target }) => change({ title: target.value })}
        />
        <SavedElsewhere fields={fields} name="title" />
      </div>
      <div>
        <TextArea
          rows={3}
          aria-label={t('profile.goalDescPlaceholder')}
          placeholder={t('profile.goalDescPlaceholder')}
          value={form.description}
          onChange={({ target }) => change({ description: target.value })}
        />
        <SavedElsewhere fields={fields} name="description" />
      </div>
      <div>
        <ChoiceChips
          caption={t('profile.goalKind')}
          values={goalKinds}
          labelOf={(kind) => t(`labels.goalKind.${kind}`)}
          value={form.kind}
          onChange={(kind) => change({ kind })}
        />
        <SavedElsewhere fields={fields} name="kind">
          {(kind) => t(`labels.goalKind.${kind!}`)}
        </SavedElsewhere>
      </div>
      <div>
        <ChoiceChips
          caption={t('profile.goalStatus')}
          values={goalStatuses}
          labelOf={(status) => t(`labels.goalStatus.${status}`)}
          value={form.status}
          onChange={(status) => change({ status })}
        />
        <SavedElsewhere fields={fields} name="status">
          {(status) => t(`labels.goalStatus.${status!}`)}
        </SavedElsewhere>
      </div>
      <div className="pv-goal-form__progress">
        {progressField('current', t('profile.currentProgress'))}
        {progressField('target', t('profile.targetProgress'))}
        <div>
          <TextField
            label={t('profile.progressUnit')}
            maxLength={longestUnit}
            placeholder="times"
            value={form.unit}
            onChange={({ target }) => change({ unit: target.value })}
          />
          <SavedElsewhere fields={fields} name="unit" />
        </div>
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
