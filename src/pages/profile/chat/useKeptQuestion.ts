import { useEffect, useMemo } from 'react';
import { findDraft } from '../../../core/unsaved/drafts';
import { useKeptDraft } from '../../../core/unsaved/useKeptDraft';
import { useChatStore } from '../../../memory/chat/chatStore';

const subject = 'question';
/** After a reload, the page from before may hold its draft a moment longer. */
const secondLookMs = 1500;

/** A question may be a whole letter: until it is sent, it outlives the page. */
export function useKeptQuestion(text: string): void {
  useKeptDraft(
    subject,
    useMemo(() => (text.trim() ? { text } : undefined), [text]),
  );
  useEffect(() => {
    void bringBack();
    const timer = setTimeout(() => void bringBack(), secondLookMs);
    return () => clearTimeout(timer);
  }, []);
}

async function bringBack(): Promise<void> {
  if (useChatStore.getState().draft) return;
  const draft = (await findDraft(subject)) as { text?: unknown } | undefined;
  const { draft: written, setDraft } = useChatStore.getState();
  if (!written && typeof draft?.text === 'string') setDraft(draft.text);
}
