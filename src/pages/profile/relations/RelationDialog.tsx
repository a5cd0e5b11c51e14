import { useTranslation } from 'react-i18next';
import type { ProfileRelationRecord } from '../../../api/records/profile';
import { SavedElsewhere } from '../../../core/unsaved/SavedElsewhere';
import { useUnsavedForm } from '../../../core/unsaved/useUnsavedForm';
import { TextArea, TextField } from '../../../core/ui/TextField';
import { createKey } from '../../../core/util/createKey';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { ChoiceChips } from '../editing/ChoiceChips';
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
const longestAliases = 1280;
const longestCustomType = 64;

/** Outlives the page: a person whose answer was lost is not added again by the next attempt. */
const newRelationKey = createKey();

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
  const { form, change, discard } = fields;
  const keptRoles = furtherRoles(relation);

  function finish() {
    discard();
    onClose();
  }

  async function save() {
    const input = relationInput(relation, form);
    const { createRelation, updateRelation } = useProfileStore.getState();
    const isSaved = await (isNew || !relation
      ? createRelation(input, newRelationKey.keyFor(input))
      : updateRelation(relation.relation_id, input));
    if (!isSaved) return;
    if (isNew) newRelationKey.renew();
    finish();
  }

  const textField = (name: 'name' | 'aliases' | 'customType', placeholder: string, maxLength: number) => (
    <div>
      <TextField
        autoFocus={name === 'name'}
        required={name !== 'aliases'}
        maxLength={maxLength}
        aria-label={placeholder}
        placeholder={placeholder}
        value={form[name]}
        onChange={({ target }) => change({ [name]: target.value })}
      />
      <SavedElsewhere fields={fields} name={name} />
    </div>
  );

  return (
    <EditForm canSave={canSaveRelation(form)} onSave={() => void save()} onCancel={finish}>
      {textField('name', t('profile.relationNamePlaceholder'), longestName)}
      {textField('aliases', t('profile.relationAliasesPlaceholder'), longestAliases)}
      <div>
        <ChoiceChips
          caption={t('profile.relationRole')}
          values={relationTypes}
          labelOf={(type) => t(`labels.relationType.${type}`)}
          value={form.type}
          onChange={(type) => change({ type })}
        />
        <SavedElsewhere fields={fields} name="type">
          {(type) => t(`labels.relationType.${type!}`)}
        </SavedElsewhere>
      </div>
      {form.type === 'other' &&
        textField('customType', t('profile.relationCustomPlaceholder'), longestCustomType)}
      <div>
        <TextArea
          rows={3}
          aria-label={t('profile.relationDescPlaceholder')}
          placeholder={t('profile.relationDescPlaceholder')}
          value={form.description}
          onChange={({ target }) => change({ description: target.value })}
        />
        <SavedElsewhere fields={fields} name="description" />
      </div>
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
