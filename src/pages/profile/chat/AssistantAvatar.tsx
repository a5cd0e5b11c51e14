/*
 * Draws the assistant's picture through a skin slot, with the brand mark as the fallback;
 * `speaking` is passed on to the slot, and screen readers skip all of it.
 */
import { BrandMark } from '../../../core/ui/BrandMark';
import { SkinSlot } from '../../../core/ui/SkinSlot';

const size = 28;

export function AssistantAvatar({ speaking = false }: { speaking?: boolean }) {
  return (
    <span className="pv-chat-avatar" aria-hidden="true">
      <SkinSlot
        name="chat.assistant.avatar"
        size={size}
        speaking={speaking}
        fallback={
          <span className="pv-chat-avatar__badge">
            <BrandMark size={20} />
          </span>
        }
      />
    </span>
  );
}
