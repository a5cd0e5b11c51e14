/*
 * Shows one relation as a list item with its role, description and actions. Editing and merging
 * are handed straight to the parent, while deleting first waits for an answer from the confirm
 * dialog, which the row renders itself.
 */
import { Merge, Pencil, Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProfileRelationRecord } from '../../../api/records/profile';
import { Avatar } from '../../../core/ui/Avatar';
import { IconButton } from '../../../core/ui/IconButton';
import { toneClassForName } from '../../../core/ui/tone';
import { useConfirm } from '../../../core/ui/useConfirm';
import { RelationDescription } from './RelationDescription';
import '../items.css';

interface RelationRowProps {
  relation: ProfileRelationRecord;
  onEdit: () => void;
  onMerge: () => void;
  onDelete: () => void;
}

export function RelationRow({ relation, onEdit, onMerge, onDelete }: RelationRowProps) {
  const { t } = useTranslation();
  const [confirm, confirmDialog] = useConfirm();
  const { person_name: name, description, etag, type, custom_type } = relation;
  // Own words win over the translated type: "other" with "neighbour" shows "neighbour". An empty
  // custom_type falls back to the label as well.
  const role = custom_type || t(`labels.relationType.${type}`);

  // The parent's onDelete does no asking of its own, so this is the one place where the user can
  // still step back.
  async function askAndDelete() {
    const isSure = await confirm({
      title: t('profile.deleteRelationConfirm', { name }),
      confirmLabel: t('common.delete'),
      danger: true,
    });
    if (isSure) onDelete();
  }

  // A relation without an etag gets no action buttons. The description is keyed by its own text,
  // so an edited one starts closed and is measured anew; its effect would not run again for a
  // changed text alone.
  return (
    <li className={`pv-relation ${toneClassForName(name)}`}>
      <Avatar name={name} size={30} tinted />
      <p className="pv-item-head pv-relation__head">
        <span className="pv-relation__name pv-truncate" title={name}>
          {name}
        </span>
        <span className="pv-badge pv-relation__role" title={role}>
          <span className="pv-truncate">{role}</span>
        </span>
      </p>
      {etag && (
        <div className="pv-item-actions">
          <IconButton aria-description={name} label={t('common.edit')} onClick={onEdit}>
            <Pencil size={16} aria-hidden="true" />
          </IconButton>
          <IconButton aria-description={name} label={t('profile.mergeRelations')} onClick={onMerge}>
            <Merge size={16} aria-hidden="true" />
          </IconButton>
          <IconButton aria-description={name} label={t('common.delete')} onClick={() => void askAndDelete()}>
            <Trash2 size={16} aria-hidden="true" />
          </IconButton>
        </div>
      )}
      {description && <RelationDescription key={description} text={description} />}
      {confirmDialog}
    </li>
  );
}
