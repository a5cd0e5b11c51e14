/*
 * Shows one feedback report with its sender, text and origin, and offers buttons to change its
 * status. It holds no state: a press passes the record and the wanted status to `onUpdate`, and
 * the caller reports the running change back through `running`. Most details are optional and are
 * left out when empty.
 */
import type { FeedbackRecord, FeedbackStatus } from '../../../../api/records/admin';
import { TraceIdChip } from '../../../../core/errors/TraceIdChip';
import { formatFullDateTime } from '../../../../core/time/format';
import { Button } from '../../../../core/ui/Button';
import { Card } from '../../../../core/ui/Card';
import { categories, statusLabels } from './feedbackTexts';

/**
 * The statuses that can be set from here. The current one is filtered out, so a report that is
 * DONE offers HANDLING and WONTFIX, while one whose status is not in this list offers all three
 * and cannot be put back to it.
 */
const choices = ['HANDLING', 'DONE', 'WONTFIX'] as const;

interface FeedbackCardProps {
  item: FeedbackRecord;
  /** The status that is being set. */
  running: FeedbackStatus | undefined;
  /**
   * Gets the whole record, so the caller need not look it up by id.
   */
  onUpdate: (item: FeedbackRecord, status: FeedbackStatus) => void;
}

/**
 * While a change runs, all buttons of the card are disabled but only the matching one shows as
 * loading: with `running` at DONE, HANDLING is locked without a loading mark.
 */
export function FeedbackCard({ item, running, onUpdate }: FeedbackCardProps) {
  const { id, user_id, username, phone, content, contact, page, app_version, client_info, status } = item;
  // Label and class are read from this entry without a check, so every category that can arrive
  // needs one in `categories`.
  const category = categories[item.category];
  // The buttons read the same on every card; through this id each is described by its own report's
  // text, so that a screen reader can tell them apart.
  const contentId = `feedback-${id}`;
  return (
    <li data-feedback={id}>
      <Card className="pv-report">
        <header className="pv-report__head">
          <span className={`pv-badge ${category.className}`}>{category.label}</span>
          <span className="pv-report__sender">
            <strong>{username || '匿名'}</strong>
            {user_id && <span className="pv-muted"> #{user_id}</span>}
          </span>
          {phone && <span className="pv-muted">{phone}</span>}
          <time className="pv-report__time pv-muted" dateTime={item.created_at}>
            {formatFullDateTime(new Date(item.created_at))}
          </time>
        </header>
        <p id={contentId} className="pv-report__content">
          {content}
        </p>
        <div className="pv-report__origin pv-muted">
          {contact && <span>联系方式：{contact}</span>}
          {page && <span>页面：{page}</span>}
          {app_version && <span>版本：{app_version}</span>}
          <TraceIdChip traceId={item.diagnostic_trace_id ?? ''} />
        </div>
        {client_info && (
          <p className="pv-report__client pv-truncate pv-faint" title={client_info}>
            {client_info}
          </p>
        )}
        <footer className="pv-report__foot">
          <p>
            状态：{statusLabels[status]}
            {item.handle_note && <span className="pv-muted">备注：{item.handle_note}</span>}
          </p>
          <div className="pv-report__actions">
            {choices
              .filter((choice) => choice !== status)
              .map((choice) => (
                <Button
                  key={choice}
                  type="button"
                  variant="secondary"
                  size="sm"
                  loading={running === choice}
                  disabled={running !== undefined}
                  aria-describedby={contentId}
                  data-status={choice}
                  onClick={() => onUpdate(item, choice)}
                >
                  标为{statusLabels[choice]}
                </Button>
              ))}
          </div>
        </footer>
      </Card>
    </li>
  );
}
