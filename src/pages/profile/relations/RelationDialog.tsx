/*
 * Edits one relation in a sheet, whether new or existing. The outer component sets the title and
 * mounts a fresh form for each editing round; the form keeps its fields in useUnsavedForm, seeded
 * from the record and the draft, and turns them into an input for the profile store when saved. A
 * successful save and a cancel end in the same step, which discards the unsaved fields and then
 * closes.
 */
import { useTranslation } from 'react-i18next';
import type { ProfileRelationRecord } from '../../../api/records/profile';
import { UnsavedField } from '../../../core/unsaved/UnsavedField';
import { useUnsavedForm } from '../../../core/unsaved/useUnsavedForm';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { EditChoice } from '../editing/EditChoice';
import { EditForm } from '../editing/EditForm';
import { ProfileSheet } from '../editing/ProfileSheet';
import type { Editing } from '../editing/useEditing';
import {
  canSaveRelation,
  furtherRoles,
  relationFields,
  relationInput,
  relationTypes,
  type RelationFields,
} from './relationForm';

const longestName = 128;
/**
 * Applies to the whole comma-separated text, not to each name in it.
 */
const longestAliases = 1280;
const longestCustomType = 64;

interface RelationDialogProps {
  editing: Editing<ProfileRelationRecord, RelationFields>;
  onClose: () => void;
}

export function RelationDialog({ editing, onClose }: RelationDialogProps) {
  const { t } = useTranslation();
  return (
    <ProfileSheet
      open={editing.isOpen}
      onClose={onClose}
      title={t(editing.isNew ? 'profile.newRelation' : 'profile.editRelation')}
    >
      <RelationForm key={editing.round} editing={editing} onClose={onClose} />
    </ProfileSheet>
  );
}

function RelationForm({ editing: { item: relation, isNew, subject, draft }, onClose }: RelationDialogProps) {
  const { t } = useTranslation();
  const fields = useUnsavedForm(subject, relationFields(relation), draft);
  const { form, discard } = fields;
  // Roles after the first can't be edited here. They are only listed in the note below, and
  // relationInput writes them back from the same record.
  const keptRoles = furtherRoles(relation);

  function finish() {
    discard();
    onClose();
  }

  async function save() {
    // Needs the record as well as the form, because further roles, reciprocal roles and untouched
    // aliases are taken from it.
    const input = relationInput(relation, form);
    // Read at the moment of saving, so the form doesn't subscribe to the store.
    const { createRelation, updateRelation } = useProfileStore.getState();
    // Without a record there is no id to update, so that case creates too. keyToCreate is called
    // on the create path alone.
    const isSaved = await (isNew || !relation
      ? createRelation(input, fields.keyToCreate())
      : updateRelation(relation.relation_id, input));
    // After a failed save the form stays open with everything that was typed, so the user can try
    // again.
    if (isSaved) finish();
  }

  return (
    <EditForm canSave={canSaveRelation(form)} onSave={() => void save()} onCancel={finish}>
      <UnsavedField
        fields={fields}
        name="name"
        placeholder={t('profile.relationNamePlaceholder')}
        autoFocus
        required
        maxLength={longestName}
      />
      <UnsavedField
        fields={fields}
        name="aliases"
        placeholder={t('profile.relationAliasesPlaceholder')}
        maxLength={longestAliases}
      />
      <EditChoice
        fields={fields}
        name="type"
        caption={t('profile.relationRole')}
        values={relationTypes}
        labelOf={(type) => t(`labels.relationType.${type}`)}
      />
      {form.type === 'other' && (
        <UnsavedField
          fields={fields}
          name="customType"
          placeholder={t('profile.relationCustomPlaceholder')}
          required
          maxLength={longestCustomType}
        />
      )}
      <UnsavedField
        fields={fields}
        name="description"
        placeholder={t('profile.relationDescPlaceholder')}
        kind="long"
        rows={3}
      />
      {keptRoles.length > 0 && (
        <p className="pv-profile-sheet__note">
          {t('profile.relationExtraRoles', {
            roles: keptRoles
              .map(({ type, custom_type }) => custom_type || t(`labels.relationType.${type}`))
              .join('、'),
          })}
        </p>
      )}
    </EditForm>
  );
}
