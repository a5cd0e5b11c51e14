import { useEffect, useMemo } from 'react';
import { findDraft } from '../../../core/unsaved/drafts';
import { useKeptDraft } from '../../../core/unsaved/useKeptDraft';
import { useChatStore } from '../../../memory/chat/chatStore';

const subject = 'question';
/** After a reload, the page from before may hold its draft a moment longer. */
const secondLookMs = 1500;

type ChatState = ReturnType<typeof useChatStore.getState>;

/** A question may be a whole letter: until the service has it, it outlives the page. */
export function useKeptQuestion(): void {
  const text = useChatStore((state) => state.draft || unsentQuestion(state));
  useKeptDraft(
    subject,
    useMemo(() => (text?.trim() ? { text } : undefined), [text]),
  );
  useEffect(() => {
    void bringBack();
    const timer = setTimeout(() => void bringBack(), secondLookMs);
    return () => clearTimeout(timer);
  }, []);
}

/** It stands in its conversation and can be asked again, as long as the page lives. */
function unsentQuestion({ sessions }: ChatState): string | undefined {
  const isUnsent = ({ chatError, messages }: (typeof sessions)[number]) =>
    chatError !== null && messages.at(-1)?.role === 'user';
  return sessions.find(isUnsent)?.failedQuestion?.text;
}

async function bringBack(): Promise<void> {
  const isAny = () => useChatStore.getState().draft || unsentQuestion(useChatStore.getState());
  if (isAny()) return;
  const draft = (await findDraft(subject)) as { text?: unknown } | undefined;
  if (!isAny() && typeof draft?.text === 'string') useChatStore.getState().setDraft(draft.text);
}
