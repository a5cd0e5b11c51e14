/*
 * Draws one conference in the administrators' list, with its publication state, address, organiser
 * and an edit button. It keeps no state of its own: the button hands the whole record to `onEdit`,
 * and the caller answers through `busy` and `editing`.
 */
import type { AdminConferenceRecord } from '../../../../api/records/conference';
import { routes } from '../../../../core/routes';
import { Button } from '../../../../core/ui/Button';
import { contactText } from '../contactText';

interface ConferenceAdminRowProps {
  item: AdminConferenceRecord;
  /**
   * Locks the button for any task of the list, whichever row it belongs to, while `editing` marks
   * one row as loading.
   */
  busy: boolean;
  /** This conference is being saved. */
  editing: boolean;
  onEdit: (item: AdminConferenceRecord) => void;
}

export function ConferenceAdminRow({ item, busy, editing, onEdit }: ConferenceAdminRowProps) {
  const { name, slug, status, session_count, organizer_display_name } = item.conference;
  // Any status other than 'published' gets the draft badge.
  const isPublished = status === 'published';
  // Empty when both are missing, and then the paragraph is left out.
  const contact = contactText(item.organizer_email, item.organizer_phone);
  return (
    <li className="pv-managed">
      <div>
        <p className="pv-managed__name">
          <strong>{name}</strong>
          <span className={`pv-badge pv-badge--${isPublished ? 'published' : 'draft'}`}>
            {isPublished ? '已发布' : '草稿'}
          </span>
        </p>
        <p className="pv-muted">
          {routes.conference(slug)} · {session_count} 场
        </p>
      </div>
      <div className="pv-managed__who">
        <p>
          {organizer_display_name || '未署名'} <span className="pv-muted">#{item.organizer_user_id}</span>
        </p>
        {contact && <p className="pv-muted">{contact}</p>}
      </div>
      <Button
        type="button"
        variant="ghost"
        size="sm"
        loading={editing}
        disabled={busy}
        aria-label={`编辑 ${name}`}
        onClick={() => onEdit(item)}
      >
        编辑
      </Button>
    </li>
  );
}
