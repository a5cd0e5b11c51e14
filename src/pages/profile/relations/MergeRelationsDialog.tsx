/*
 * Lets the user tick relations that are to be merged into a chosen target. The sheet is open as
 * long as there is a target, and the form inside keeps only the ticked ids; the people themselves
 * come from the relations passed in. Saving hands the target's id and the ticked ids that still
 * exist to the profile store, and the sheet closes only if the merge succeeds.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProfileRelationRecord } from '../../../api/records/profile';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { EditForm } from '../editing/EditForm';
import { ProfileSheet } from '../editing/ProfileSheet';

interface MergeRelationsDialogProps {
  /** Takes in the others; the sheet is open while there is one. */
  target: ProfileRelationRecord | undefined;
  /** All that are known. */
  relations: readonly ProfileRelationRecord[];
  onClose: () => void;
}

/**
 * The form is keyed by the target's id, so another target starts with nothing ticked.
 */
export function MergeRelationsDialog({ target, relations, onClose }: MergeRelationsDialogProps) {
  const { t } = useTranslation();
  return (
    <ProfileSheet open={target !== undefined} onClose={onClose} title={t('profile.mergeRelations')}>
      {target && (
        <MergeForm key={target.relation_id} target={target} relations={relations} onClose={onClose} />
      )}
    </ProfileSheet>
  );
}

function MergeForm({
  target,
  relations,
  onClose,
}: MergeRelationsDialogProps & { target: ProfileRelationRecord }) {
  const { t } = useTranslation();
  const [chosenIds, setChosenIds] = useState<readonly string[]>([]);
  // Offers neither the target itself, which can't be merged into itself, nor relations without an
  // etag.
  const others = relations.filter(({ relation_id, etag }) => etag && relation_id !== target.relation_id);
  // Somebody who was chosen may be gone since.
  const sources = others.map(({ relation_id }) => relation_id).filter((id) => chosenIds.includes(id));

  // Sends sources and not chosenIds: if a and b were ticked and b has gone, only a is sent. After
  // a failure the form stays open with its ticks.
  async function merge() {
    if (await useProfileStore.getState().mergeRelations(target.relation_id, sources)) onClose();
  }

  // Saving depends on sources too, so it is disabled again when the last ticked person disappears
  // from the list.
  return (
    <EditForm
      canSave={sources.length > 0}
      saveLabel={t('profile.mergeRelations')}
      onSave={() => void merge()}
      onCancel={onClose}
    >
      <p className="pv-profile-sheet__note">
        {t('profile.mergeRelationsHint', { name: target.person_name })}
      </p>
      <ul className="pv-merge-list">
        {others.map(({ relation_id: id, person_name }) => (
          <li key={id}>
            <label className="pv-check">
              <input
                type="checkbox"
                checked={chosenIds.includes(id)}
                onChange={({ target: { checked } }) =>
                  setChosenIds((ids) => (checked ? [...ids, id] : ids.filter((one) => one !== id)))
                }
              />
              {person_name}
            </label>
          </li>
        ))}
      </ul>
    </EditForm>
  );
}
