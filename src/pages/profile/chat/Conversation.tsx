// The conversation that is shown, with the field for the next question. Made anew for each conversation.
import { ArrowDown, RotateCcw } from 'lucide-react';
import { Fragment, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useShallow } from 'zustand/react/shallow';
import { useAuthStore } from '../../../core/auth/authStore';
import { formatTimeOrDate } from '../../../core/time/format';
import { Button } from '../../../core/ui/Button';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Spinner } from '../../../core/ui/Spinner';
import type { ChatMessage as Message, ChatSession } from '../../../memory/chat/chatSessions';
import { useChatStore } from '../../../memory/chat/chatStore';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { ChatComposer } from './ChatComposer';
import { ChatEmptyState } from './ChatEmptyState';
import { ChatMessage } from './ChatMessage';
import { chatSuggestions, hasProfileMemories } from './chatSuggestions';
import { ThinkingRow } from './ThinkingDots';
import { useConversationScroll } from './useConversationScroll';

/** Messages further apart have the time between them. */
const longPauseMs = 5 * 60_000;

/**
 * The session comes from the store by way of the page. It is not changed here: questions, retries
 * and stops go through the store's actions, and their outcome comes back as a new session.
 */
interface ConversationProps {
  session: ChatSession;
  /** What the memory holds is still being read. */
  loading: boolean;
}

/**
 * Joins three parts: the messages of the session, the scrolling around them, and the composer
 * below. Both the composer and the suggestions of the empty state end in `send`. What is drawn
 * between the messages and the composer depends on the session: a thinking row until the answer
 * has begun, then an error with its retry, or a plain retry button when a question failed without
 * a message.
 */
export function Conversation({ session, loading }: ConversationProps) {
  const { t } = useTranslation();
  const username = useAuthStore(({ user }) => user?.username ?? '');
  // All but the question that is being written: a key pressed must not draw the whole conversation again.
  const { sessions, answeringKey, setDraft, ask, retryAsk, stopAnswer, switchSession } = useChatStore(
    useShallow(({ draft: _draft, ...others }) => others),
  );
  // Null as long as it could not be read. There are no suggestions then, but the memory is still
  // taken to hold something.
  const profile = useProfileStore((state) => state.profile);
  const { key, messages, chatError, failedQuestion, historyLoaded } = session;
  // The scroller and the content must both be attached to their elements, as the hook measures and
  // observes them once the component is mounted.
  const { scroller, content, isNearEnd, scrollToEnd, follow } = useConversationScroll(key);
  // The store names one conversation at a time as being answered. If it is another one, this log
  // is not busy, but the composer still has to wait.
  const isAnswering = answeringKey === key;
  // Answers are read out as they come, but not all of an old conversation when it is opened.
  const [isReadOut, setReadOut] = useState(false);
  // Setting state while rendering makes React render again at once, before the children; the
  // second condition keeps that from repeating. It is not set back when the answer ends, so that
  // the finished answer can still be announced.
  if (isAnswering && !isReadOut) setReadOut(true);
  // No messages can mean two things: the history was not read yet, which shows the spinner or the
  // error, or it was read and is empty, which shows the empty state.
  const isHistoryMissing = !historyLoaded && messages.length === 0;
  // One conversation known to the service is enough to count as a memory, even if the profile
  // itself is empty.
  const hasRemoteSessions = sessions.some(({ remoteSessionId }) => remoteSessionId);

  function send(text: string): void {
    // The suggestions come here without the composer's own check, so blank text and an answer
    // under way, in whichever conversation, have to be refused here too.
    if (!text.trim() || answeringKey) return;
    setDraft('');
    // Scrolls nothing yet, but notes that a question was asked. The move follows when the new
    // messages make the content grow.
    follow();
    // Not awaited: the answer, or the error, is drawn from the session as the store changes it.
    void ask(text);
  }

  return (
    <>
      <div ref={scroller} className="pv-chat__scroller pv-scroll-none" data-scrolls-page tabIndex={-1}>
        <div
          ref={content}
          className="pv-chat__column"
          role="log"
          aria-live={isReadOut ? 'polite' : 'off'}
          aria-busy={isAnswering}
        >
          {messages.length === 0 && historyLoaded && (
            <ChatEmptyState
              suggestions={profile ? chatSuggestions(profile, hasRemoteSessions) : []}
              onPick={send}
              loading={loading}
              // A memory that can't be read now is no empty one: its owner is not to think that it was lost.
              hasMemories={!profile || hasProfileMemories(profile) || hasRemoteSessions}
              username={username}
            />
          )}
          {isHistoryMissing && !chatError && (
            <p className="pv-chat__loading" role="status">
              <Spinner />
              <span className="pv-sr-only">{t('common.loading')}</span>
            </p>
          )}
          {messages.map((message, index) => (
            <Fragment key={message.id}>
              {isAfterPause(message, messages[index - 1]) && (
                <time className="pv-chat__time">{formatTimeOrDate(new Date(message.at))}</time>
              )}
              <ChatMessage
                message={message}
                isBeingWritten={isAnswering && index === messages.length - 1}
                username={username}
              />
            </Fragment>
          ))}
          {isAnswering && messages.at(-1)?.role === 'user' && <ThinkingRow />}
          {chatError && (
            <ErrorBanner
              message={chatError}
              onRetry={() => (failedQuestion ? retryAsk() : switchSession(key))}
            />
          )}
          {failedQuestion && !chatError && (
            <Button
              type="button"
              variant="ghost"
              size="sm"
              className="pv-chat__again"
              onClick={() => void retryAsk()}
            >
              <RotateCcw size={15} aria-hidden="true" />
              {t('common.retry')}
            </Button>
          )}
        </div>
      </div>
      <footer className="pv-chat__foot">
        {!isNearEnd && messages.length > 0 && (
          <button
            type="button"
            className="pv-chat__to-end"
            aria-label={t('chat.scrollToBottom')}
            title={t('chat.scrollToBottom')}
            onClick={scrollToEnd}
          >
            <ArrowDown size={18} aria-hidden="true" />
          </button>
        )}
        <ChatComposer
          onSend={send}
          answering={answeringKey ? (isAnswering ? 'here' : 'elsewhere') : 'no'}
          onStop={stopAnswer}
        />
      </footer>
    </>
  );
}

/**
 * The first message has none before it and gets its time in any case. After that the gap must
 * exceed five minutes: messages at 10:00:00 and 10:05:00 stand together, while one at 10:05:01
 * would get a time above it.
 */
function isAfterPause({ at }: Message, before: Message | undefined): boolean {
  return !before || at - before.at > longPauseMs;
}
