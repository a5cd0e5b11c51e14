/*
 * Lists the conversations that have begun, below a button for a new one, and marks the one that is
 * open. It holds none of them itself: the sessions and the active key come in as props, and a
 * press goes back out through the callbacks, for a row with the key of its conversation. The
 * caller then changes the sessions, and the list follows.
 */
import { Plus, X } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { formatRelativeTime } from '../../../core/time/format';
import { IconButton } from '../../../core/ui/IconButton';
import { useNow } from '../../../core/ui/useNow';
import { useSuccession } from '../../../core/ui/useSuccession';
import { chatSessionTitle, type ChatSession } from '../../../memory/chat/chatSessions';
import './chatSessionList.css';

interface ChatSessionListProps {
  sessions: ChatSession[];
  activeKey: string;
  onNew: () => void;
  /**
   * Handed unchanged to the rows, as is onDelete. Both should stay the same function between
   * renders, or the memo of the rows is of no use.
   */
  onSwitch: (key: string) => void;
  onDelete: (key: string) => void;
  /** Stands above the conversations. */
  children: ReactNode;
}

export function ChatSessionList({
  sessions,
  activeKey,
  onNew,
  onSwitch,
  onDelete,
  children,
}: ChatSessionListProps) {
  const { t } = useTranslation();
  // As a number it is compared by value in the memoised rows; a new Date object for the same
  // moment would count as a change.
  const now = useNow().getTime();
  // One in which nothing was said yet is what the button leads to.
  const begun = sessions.filter(({ remoteSessionId, messages }) => remoteSessionId || messages.length > 0);
  const rows = useSuccession<HTMLUListElement>(begun.length);
  // The open conversation is missing from `begun` while it is empty, and then the button is marked
  // as the current entry. With A, which has messages, and B, which is empty and active, only A
  // gets a row and the button is marked.
  const isNew = !begun.some(({ key }) => key === activeKey);
  return (
    <nav className="pv-chat-list" aria-label={t('chat.sessions')}>
      <button type="button" className="pv-chat-list__new" aria-current={isNew || undefined} onClick={onNew}>
        <Plus size={17} aria-hidden="true" />
        {t('chat.newSession')}
      </button>
      {children}
      <ul ref={rows} className="pv-scroll-none" tabIndex={-1} aria-label={t('chat.sessions')}>
        {begun.map((session) => (
          <SessionRow
            key={session.key}
            session={session}
            isActive={session.key === activeKey}
            now={now}
            onSwitch={onSwitch}
            onDelete={onDelete}
          />
        ))}
      </ul>
    </nav>
  );
}

interface SessionRowProps extends Pick<ChatSessionListProps, 'onSwitch' | 'onDelete'> {
  session: ChatSession;
  isActive: boolean;
  /** In milliseconds since the epoch. */
  now: number;
}

/** Drawn again only when it changes: an answer is written in one of hundreds. */
const SessionRow = memo(function SessionRow({ session, isActive, now, onSwitch, onDelete }: SessionRowProps) {
  const { t } = useTranslation();
  return (
    <li className="pv-chat-list__row">
      <button
        type="button"
        className="pv-chat-list__open"
        aria-current={isActive || undefined}
        onClick={() => onSwitch(session.key)}
      >
        <span className="pv-truncate">{chatSessionTitle(session)}</span>
        <small>{formatRelativeTime(session.updatedAt, now)}</small>
      </button>
      <IconButton
        aria-description={chatSessionTitle(session)}
        className="pv-chat-list__delete"
        label={t('chat.deleteSession')}
        onClick={() => onDelete(session.key)}
      >
        <X size={15} aria-hidden="true" />
      </IconButton>
    </li>
  );
});
