import { useTranslation } from 'react-i18next';
import { AssistantAvatar } from './AssistantAvatar';
import './chatMessage.css';

/** More is on its way, also while a lost connection is being restored. */
export function ThinkingDots() {
  return (
    <span className="pv-thinking-dots" aria-hidden="true">
      <i />
      <i />
      <i />
    </span>
  );
}

/** In the place of an answer of which nothing has come yet. */
export function ThinkingRow() {
  const { t } = useTranslation();
  return (
    <div className="pv-chat-message">
      <AssistantAvatar speaking />
      <p className="pv-bubble pv-bubble--ai pv-thinking">
        <ThinkingDots />
        {t('chat.thinking')}
      </p>
    </div>
  );
}
