// Asking one's own memory: the conversations on the left, the one that is open beside them.
import { History, SquarePen } from 'lucide-react';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { BottomSheet } from '../../../core/ui/BottomSheet';
import { InlineRetry } from '../../../core/ui/ErrorBanner';
import { IconButton } from '../../../core/ui/IconButton';
import { fetchMarkdown } from '../../../core/ui/Markdown';
import { useToast } from '../../../core/ui/toast';
import { useWideViewport } from '../../../core/ui/useMediaQuery';
import { useServiceReturn, useUserReturn } from '../../../core/ui/useReturn';
import { activeChatSession, useChatStore } from '../../../memory/chat/chatStore';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { ChatSessionList } from './ChatSessionList';
import { Conversation } from './Conversation';
import { useKeyboardSpace } from './useKeyboardSpace';
import './chat.css';

/**
 * Lays out the list and the open conversation. In a wide window the list is a column at the side;
 * in a narrow one it sits in a sheet opened from the header. The conversation carries the
 * session's key as its React key, so switching discards its local state and mounts a fresh one.
 */
export function ProfileChatPage() {
  const { t } = useTranslation();
  const isWide = useWideViewport();
  const isLoading = useMemoryLoading();
  const [isSheetOpen, setSheetOpen] = useState(false);
  const page = useRef<HTMLDivElement>(null);
  useKeyboardSpace(page);
  useEffect(fetchMarkdown, []);

  const active = useChatStore(activeChatSession);
  // Used for the narrow header alone: with a single conversation that is still empty, there is no
  // history to open and its button is left out.
  const hasOthers = useChatStore(({ sessions }) => sessions.length > 1);
  const newSession = useChatStore((state) => state.newSession);
  // Kept the same between renders, as it ends up in the callbacks of the memoised rows.
  const closeSheet = useCallback(() => setSheetOpen(false), []);
  // One element for both layouts; just one of them places it at a time.
  const list = <Sessions onChosen={closeSheet} />;

  return (
    <div ref={page} className="pv-chat">
      {isWide ? (
        <div className="pv-chat__side">
          <h1 className="pv-sr-only">{t('chat.title')}</h1>
          {list}
        </div>
      ) : (
        <header className="pv-chat__head">
          <h1 className="pv-h1">{t('chat.title')}</h1>
          {active.messages.length > 0 && (
            <IconButton label={t('chat.newSession')} onClick={newSession}>
              <SquarePen size={20} aria-hidden="true" />
            </IconButton>
          )}
          {(hasOthers || active.messages.length > 0) && (
            <IconButton label={t('chat.sessionHistory')} onClick={() => setSheetOpen(true)}>
              <History size={20} aria-hidden="true" />
            </IconButton>
          )}
          <BottomSheet open={isSheetOpen} onClose={closeSheet} title={t('chat.sessions')}>
            {list}
          </BottomSheet>
        </header>
      )}
      {!isWide && <MissingSessions />}
      <section className="pv-chat__conversation" aria-label={t('chat.title')}>
        <Conversation key={active.key} session={active} loading={isLoading} />
      </section>
    </div>
  );
}

/**
 * Connects the list to the store. Each value is selected by itself, so that a change elsewhere in
 * the store, such as a key pressed in the draft, doesn't draw the list again.
 */
function Sessions({ onChosen }: { onChosen: () => void }) {
  const showToast = useToast();
  const sessions = useChatStore((state) => state.sessions);
  const activeKey = useChatStore((state) => state.activeKey);
  const newSession = useChatStore((state) => state.newSession);
  const switchSession = useChatStore((state) => state.switchSession);
  const deleteSession = useChatStore((state) => state.deleteSession);
  const open = useCallback(
    (key: string) => {
      // Not awaited: the sheet closes at once, and the conversation shows its own loading sign or
      // error. In a wide window the sheet is closed already, and onChosen changes nothing.
      void switchSession(key);
      onChosen();
    },
    [switchSession, onChosen],
  );
  // Unlike choosing, deleting leaves the sheet open. A failure has no place in the list, so it is
  // told in a toast.
  const remove = useCallback(
    (key: string) => {
      deleteSession(key).catch((failure: unknown) => showToast(apiErrorMessage(failure), 'error'));
    },
    [deleteSession, showToast],
  );
  return (
    <ChatSessionList
      sessions={sessions}
      activeKey={activeKey}
      onNew={() => {
        newSession();
        onChosen();
      }}
      onSwitch={open}
      onDelete={remove}
    >
      <MissingSessions />
    </ChatSessionList>
  );
}

/** Else they would seem to be lost. */
function MissingSessions() {
  const { t } = useTranslation();
  // False draws nothing. In a narrow window the notice also stands outside the sheet, so that it
  // is seen without opening the history.
  const areMissing = useChatStore(({ list }) => list === 'missing');
  const loadSessions = useChatStore((state) => state.loadSessions);
  return areMissing && <InlineRetry message={t('chat.sessionsMissing')} onRetry={() => loadSessions(true)} />;
}

/** Reads what the memory holds, and again the conversations when the user comes back from another tab, or the service. */
function useMemoryLoading(): boolean {
  // Starts as true if an earlier visit left a profile in the store, so the page doesn't wait for
  // it again. The list of conversations is waited for on each visit.
  const [isProfileRead, setProfileRead] = useState(() => useProfileStore.getState().profile !== null);
  const [isListRead, setListRead] = useState(false);
  useEffect(() => {
    // Read once without subscribing, as the effect needs the action and not its later changes.
    const { loadSessions } = useChatStore.getState();
    // Set when the page is left, so that a read which ends afterwards no longer sets state. The
    // reads themselves are not cancelled.
    let isGone = false;
    void useProfileStore
      .getState()
      .loadProfile()
      .then(() => isGone || setProfileRead(true));
    void loadSessions(true).then(() => isGone || setListRead(true));
    return () => {
      isGone = true;
    };
  }, []);
  useUserReturn(readAgain);
  useServiceReturn(readAgain);
  // Loading ends when both reads have ended, in whichever order. A read that ends without a
  // profile counts too.
  return !isProfileRead || !isListRead;
}

/**
 * Stands outside the hook, so it is the same function on each render and takes the stores as they
 * are when it is called. The conversations are read each time, the profile only if there is none
 * yet.
 */
function readAgain(): void {
  void useChatStore.getState().loadSessions();
  const { profile, loadProfile } = useProfileStore.getState();
  if (!profile) void loadProfile();
}
