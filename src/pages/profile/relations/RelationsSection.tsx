/*
 * Lists the user's relations and hosts the dialogs that create, edit and merge them. The rows
 * report what was pressed; this component turns that into a call to useEditing, a merge target or
 * a delete in the profile store. One editing dialog serves both the header button and the rows,
 * since edit without an argument begins a new relation.
 */
import { Users } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProfileRelationRecord } from '../../../api/records/profile';
import { useSuccession } from '../../../core/ui/useSuccession';
import { relationList } from '../../../memory/profile/profileLists';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { FirstItemButton, LoadMoreRow, NewItemButton } from '../editing/listControls';
import { useEditing } from '../editing/useEditing';
import { useVisibleRows } from '../editing/useVisibleRows';
import { ProfileSection } from '../ProfileCard';
import { MergeRelationsDialog } from './MergeRelationsDialog';
import { RelationDialog } from './RelationDialog';
import { relationFields } from './relationForm';
import { RelationRow } from './RelationRow';

export function RelationsSection({ relations }: { relations: readonly ProfileRelationRecord[] }) {
  const { t } = useTranslation();
  // Holds the record as it was when merging was chosen; undefined means that there is nothing to
  // merge.
  const [mergeTarget, setMergeTarget] = useState<ProfileRelationRecord>();
  // Called without a selector, so any change in the profile store renders this section again.
  const { relationsCursor, loadingMoreRelations, loadMoreRelations, deleteRelation, clearGoalActionError } =
    useProfileStore();
  const { hasMore } = relationsCursor;
  const { editing, edit, close } = useEditing({
    kind: 'relation',
    items: relations,
    hasMore,
    idOf: relationList.idOf,
    fieldsOf: relationFields,
  });
  // The list that takes this ref has tabIndex -1: script can focus it, but the Tab key passes it
  // by.
  const rows = useSuccession<HTMLUListElement>(relations.length);
  // The rows drawn come from list.visible, which may differ from relations, whereas the empty
  // state and the merge dialog go by the full array that has been loaded.
  const list = useVisibleRows({ rows: relations, hasMore, loadMore: loadMoreRelations });

  // Clears the action error kept in the store before the dialog gets its target, so a message from
  // an earlier action isn't carried into this merge.
  function merge(relation: ProfileRelationRecord) {
    clearGoalActionError();
    setMergeTarget(relation);
  }

  return (
    <ProfileSection
      id="profile-relations"
      icon={Users}
      title={t('profile.relationsTitle')}
      action={<NewItemButton label={t('profile.newRelation')} onClick={() => void edit()} />}
    >
      {relations.length === 0 && (
        <FirstItemButton
          label={t('profile.relationsEmpty')}
          hint={t('profile.newRelation')}
          onClick={() => void edit()}
        />
      )}
      <ul ref={rows} tabIndex={-1} aria-label={t('profile.relationsTitle')} className="pv-profile-list">
        {list.visible.map((relation) => (
          <RelationRow
            key={relation.relation_id}
            relation={relation}
            onEdit={() => void edit(relation)}
            onMerge={() => merge(relation)}
            onDelete={() => void deleteRelation(relation.relation_id)}
          />
        ))}
      </ul>
      <LoadMoreRow show={list.isMore} loading={loadingMoreRelations} onClick={() => void list.showMore()} />
      <RelationDialog editing={editing} onClose={close} />
      <MergeRelationsDialog
        target={mergeTarget}
        relations={relations}
        onClose={() => setMergeTarget(undefined)}
      />
    </ProfileSection>
  );
}
