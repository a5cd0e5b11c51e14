import { Copy } from 'lucide-react';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { Avatar } from '../../../core/ui/Avatar';
import { IconButton } from '../../../core/ui/IconButton';
import { useCopyText } from '../../../core/ui/useCopyText';
import type { ChatMessage as Message } from '../../../memory/chat/chatSessions';
import { AnswerSources } from './AnswerSources';
import { withoutSourceMarks } from './quotedSources';
import { AnswerText } from './AnswerText';
import { AssistantAvatar } from './AssistantAvatar';
import { ThinkingDots } from './ThinkingDots';
import './chatMessage.css';

interface ChatMessageProps {
  message: Message;
  /** More of it is on its way. */
  isBeingWritten: boolean;
  username: string;
}

/** Drawn again only when it changes: the next question is typed beside hundreds of them. */
export const ChatMessage = memo(function ChatMessage({
  message: { role, text, references },
  isBeingWritten,
  username,
}: ChatMessageProps) {
  const { t } = useTranslation();
  const copyText = useCopyText();

  const copyButton = (
    <IconButton
      className="pv-chat-message__copy"
      label={t('common.copy')}
      onClick={() => void copyText(withoutSourceMarks(text))}
    >
      <Copy size={15} aria-hidden="true" />
    </IconButton>
  );

  if (role === 'user')
    return (
      <div className="pv-chat-message pv-chat-message--me" data-question>
        {copyButton}
        <p className="pv-bubble pv-bubble--me">{text}</p>
        <Avatar name={username} size={28} />
      </div>
    );
  return (
    <div className="pv-chat-message">
      <AssistantAvatar speaking={isBeingWritten} />
      {/* While it is written, the conversation is busy and nothing is read out; what ends the answer has all of it read. */}
      <div className="pv-bubble pv-bubble--ai" aria-atomic="true">
        <AnswerText text={text} references={references} />
        {isBeingWritten ? (
          <ThinkingDots />
        ) : (
          <footer className="pv-chat-message__foot">
            {references.length > 0 && <AnswerSources references={references} />}
            {copyButton}
          </footer>
        )}
      </div>
    </div>
  );
});
