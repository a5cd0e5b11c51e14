/*
 * Draws the form in which the next question is typed or dictated, and hands it to onSend. The text
 * lives in the chat store's draft, so the keyboard and the dictation button write through the same
 * setter and the field merely shows the result. The dictation reports its status back, which locks
 * the field and the sending. `answering` decides whether the button at the end sends, stops or
 * waits.
 */
import { ArrowUp, Square } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState, type KeyboardEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../../core/ui/Button';
import { useMediaQuery, useWideViewport } from '../../../core/ui/useMediaQuery';
import { isEnter } from '../../../core/util/keys';
import { useChatStore } from '../../../memory/chat/chatStore';
import { DictationButton } from '../../../recording/dictation/DictationButton';
import type { DictationStatus } from '../../../recording/dictation/dictationSession';
import { useKeptQuestion } from './useKeptQuestion';
import './chatComposer.css';

interface ChatComposerProps {
  onSend: (text: string) => void;
  /** "elsewhere": another conversation is being answered, and the next question has to wait. */
  answering: 'no' | 'here' | 'elsewhere';
  onStop: () => void;
}

/** In pixels; a longer question scrolls. */
const greatestHeight = 120;
/** As many UTF-16 units as the service takes. */
const longestQuestion = 20_000;

export function ChatComposer({ onSend, answering, onStop }: ChatComposerProps) {
  const { t } = useTranslation();
  const text = useChatStore((state) => state.draft);
  const onChange = useChatStore((state) => state.setDraft);
  useKeptQuestion();
  const field = useRef<HTMLTextAreaElement>(null);
  const [dictation, setDictation] = useState<DictationStatus>('idle');
  const hasKeyboard = useMediaQuery('(pointer: fine)');
  const hasRoomForHint = useWideViewport();

  // On a phone the focus brings up the keyboard, which covers what one came to read.
  useEffect(() => {
    // Runs again when `answering` changes, so the field takes the focus back once the answer here
    // has ended.
    if (hasKeyboard && answering !== 'here') field.current?.focus({ preventScroll: true });
  }, [hasKeyboard, answering]);

  // Has no dependency list, as the text can change from several sides. It runs before the browser
  // paints, so that no outdated height is seen.
  useLayoutEffect(() => {
    const element = field.current!;
    // scrollHeight is never less than the present height, so without this reset the field could
    // grow but not shrink. A text 60 pixels high then gets 60px, one of 300 pixels gets 120px.
    element.style.height = 'auto';
    element.style.height = `${Math.min(element.scrollHeight, greatestHeight)}px`;
    // What is being said stands at the end.
    if (dictation !== 'idle') element.scrollTo(0, element.scrollHeight);
  });

  // Blank text counts as nothing, though what is sent is not trimmed here.
  const canSend = text.trim() !== '' && dictation === 'idle' && answering === 'no';
  // Enter doesn't pass through the disabled button, so the condition has to be checked here as
  // well.
  const send = () => canSend && onSend(text);

  function onKeyDown(event: KeyboardEvent): void {
    if (!isEnter(event) || event.shiftKey) return;
    // Also when nothing can be sent: Enter then does nothing, rather than adding a line.
    event.preventDefault();
    send();
  }

  return (
    <form
      className="pv-chat-composer"
      onSubmit={(event) => {
        // Else the browser would submit the form by itself and load the page anew.
        event.preventDefault();
        send();
      }}
    >
      <textarea
        ref={field}
        className={dictation === 'connecting' || dictation === 'recording' ? 'is-dictating' : ''}
        rows={1}
        maxLength={longestQuestion}
        enterKeyHint="send"
        aria-label={t('chat.inputPlaceholderShort')}
        placeholder={t(
          hasKeyboard && hasRoomForHint ? 'chat.inputPlaceholder' : 'chat.inputPlaceholderShort',
        )}
        value={text}
        readOnly={dictation !== 'idle'}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onKeyDown}
      />
      <DictationButton
        scene="query"
        value={text}
        onChange={onChange}
        disabled={answering !== 'no'}
        onStatusChange={setDictation}
      />
      {answering === 'here' ? (
        <Button
          type="button"
          variant="secondary"
          className="pv-chat-composer__send"
          aria-label={t('chat.stopAnswer')}
          title={t('chat.stopAnswer')}
          onClick={onStop}
        >
          <Square size={13} fill="currentColor" aria-hidden="true" />
        </Button>
      ) : (
        <Button
          type="submit"
          className="pv-chat-composer__send"
          aria-label={t('common.send')}
          title={t('common.send')}
          loading={answering === 'elsewhere'}
          disabled={!canSend}
        >
          <ArrowUp size={19} aria-hidden="true" />
        </Button>
      )}
    </form>
  );
}
