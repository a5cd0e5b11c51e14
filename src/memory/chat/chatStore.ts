// The conversations with the memory. An answer is written where its question was asked, whatever else the user looks at
// meanwhile, and goes on when he leaves the page.
import { create } from 'zustand';
import { apiErrorMessage, isNotFoundError, isUnanswered } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { i18n } from '../../core/language/i18n';
import { isSessionCurrent, onSessionReset, sessionGeneration } from '../../core/session/generation';
import { fetchAllPages } from '../../core/util/allPages';
import { randomId } from '../../core/util/random';
import { sharedRuns } from '../../core/util/singleFlight';
import { cutText } from '../../core/util/text';
import { pollProfileAfterAnswer } from '../profile/profileAfterAnswer';
import { useProfileStore } from '../profile/profileStore';
import {
  newChatSession,
  newMessage,
  withHistory,
  withList,
  type ChatSession,
  type OpenQuestion,
} from './chatSessions';

interface ChatData {
  /** Never empty. */
  sessions: ChatSession[];
  /** The one that is shown. */
  activeKey: string;
  /** Where a question is being answered; one at a time. */
  answeringKey: string | null;
  /** The next question, as far as it is written. */
  draft: string;
  /** Whether the conversations that the service keeps are among these. Once they are, they stay, whatever fails later. */
  list: 'unread' | 'missing' | 'read';
}

interface ChatActions {
  /** `isVisit`: the user comes to the page, and reads nothing of moments that were deleted meanwhile. */
  loadSessions(isVisit?: boolean): Promise<void>;
  /** Reads what was said in it, when that isn't known yet. */
  switchSession(key: string): Promise<void>;
  newSession(): void;
  /** Fails when the service keeps the conversation; it is there again then. */
  deleteSession(key: string): Promise<void>;
  ask(text: string): Promise<void>;
  retryAsk(): Promise<void>;
  /** What has been written of the answer stays. */
  stopAnswer(): void;
  setDraft(text: string): void;
}

const titleLength = 20;
/** Pages of the service: more conversations than anybody looks through. */
const mostPages = 20;

function nothing(): ChatData {
  const session = newChatSession();
  return { sessions: [session], activeKey: session.key, answeringKey: null, draft: '', list: 'unread' };
}

/** A question that the service has been asked. */
interface Asked {
  question: OpenQuestion;
  connection: AbortController;
  /** The id of its conversation, which the answer's first line tells; null when no line came. */
  remoteSessionId: Promise<string | null>;
  tellRemoteSessionId: (id: string | null) => void;
}

/** The latest of each conversation. */
const asked = new Map<string, Asked>();
const histories = sharedRuns();
const lists = sharedRuns();
/** Ids on the service. Until it has deleted them, it still lists them. */
const deleted = new Set<string>();

export function activeChatSession({ sessions, activeKey }: ChatData): ChatSession {
  return sessions.find(({ key }) => key === activeKey) ?? sessions[0]!;
}

export const useChatStore = create<ChatData & ChatActions>()((set, get) => {
  const find = (key: string) => get().sessions.find((session) => session.key === key);

  function change(key: string, fields: (session: ChatSession) => Partial<ChatSession>): void {
    set(({ sessions }) => ({
      sessions: sessions.map((session) =>
        session.key === key ? { ...session, ...fields(session) } : session,
      ),
    }));
  }

  /** Shows this conversation, or the first when there is no such one. */
  function activate(key: string): Promise<void> {
    const session = find(key) ?? get().sessions[0]!;
    set({ activeKey: session.key });
    return loadHistory(session);
  }

  /** The list may have brought the same conversation under its id already. */
  function adopt(key: string, remoteSessionId: string): void {
    set(({ sessions }) => ({
      sessions: sessions.filter((one) => one.key === key || one.remoteSessionId !== remoteSessionId),
    }));
    change(key, () => ({ remoteSessionId }));
  }

  function loadHistory({ key, remoteSessionId, historyLoaded }: ChatSession): Promise<void> {
    // What is being answered is newer than any history.
    if (!remoteSessionId || historyLoaded || get().answeringKey === key) return Promise.resolve();
    return histories.share(key, () => readHistory(key, remoteSessionId));
  }

  async function readHistory(key: string, remoteSessionId: string): Promise<void> {
    const generation = sessionGeneration();
    const before = find(key)?.messages ?? [];
    try {
      const history = await fetchAllPages(async (pageToken) => {
        const { messages, next_page_token } = await api.getChatSessionMessages(remoteSessionId, pageToken);
        return { items: messages, next_page_token };
      }, mostPages);
      if (isSessionCurrent(generation)) change(key, (session) => withHistory(session, history.items, before));
    } catch (failure) {
      if (isSessionCurrent(generation)) change(key, () => ({ chatError: apiErrorMessage(failure) }));
    }
  }

  async function readList(isVisit: boolean): Promise<void> {
    const generation = sessionGeneration();
    const knownBefore = new Set(get().sessions.map(({ remoteSessionId }) => remoteSessionId));
    try {
      const list = await fetchAllPages(async (pageToken) => {
        const { sessions, next_page_token } = await api.listChatSessions(pageToken);
        return { items: sessions, next_page_token };
      }, mostPages);
      if (!isSessionCurrent(generation)) return;
      const { sessions: held, activeKey, answeringKey } = get();
      const listed = list.items.filter(({ session_id }) => !deleted.has(session_id));
      const sessions = withList(held, listed, { knownBefore, answeringKey, isVisit });
      set({ sessions: sessions.length > 0 ? sessions : [newChatSession()], list: 'read' });
      void activate(activeKey);
    } catch {
      if (isSessionCurrent(generation) && get().list === 'unread') set({ list: 'missing' });
    }
  }

  /** Puts the question to the service and writes the answer behind it, piece by piece. */
  async function answer(key: string, question: OpenQuestion): Promise<void> {
    const generation = sessionGeneration();
    const etagBefore = useProfileStore.getState().profile?.profile_etag;
    const earlier = asked.get(key);
    const own = newlyAsked(question);
    asked.set(key, own);
    set({ answeringKey: key });

    /** Nobody has stopped it, deleted the conversation or signed out. */
    const isWanted = () =>
      isSessionCurrent(generation) && get().answeringKey === key && asked.get(key) === own;
    // An answer that was cut off stands until the next attempt brings something.
    const last = find(key)?.messages.at(-1);
    const cutOff = last?.role === 'assistant' ? [last] : [];
    const message = cutOff[0] ?? newMessage('assistant', '');
    const write = (text: string, references = message.references) =>
      change(key, ({ messages }) => ({
        messages: [...messages.filter(({ id }) => id !== message.id), { ...message, text, references }],
      }));
    let written = '';

    try {
      // The history must not bring the question a second time, nor a stopped one begin a second conversation.
      await histories.get(key);
      const remoteSessionId = find(key)?.remoteSessionId ?? (await earlier?.remoteSessionId);
      if (!isWanted()) return;
      if (remoteSessionId) own.tellRemoteSessionId(remoteSessionId);
      const complete = await api.chatWithProfileStream(
        question.text,
        remoteSessionId ?? undefined,
        (piece) => {
          if (isWanted()) write((written += piece));
        },
        own.connection.signal,
        {
          idempotencyKey: question.idempotencyKey,
          onSession(id) {
            own.tellRemoteSessionId(id);
            if (isSessionCurrent(generation)) adopt(key, id);
          },
        },
      );
      if (!isWanted()) return;
      write(complete.answer, complete.references);
      change(key, () => ({
        updatedAt: Date.now(),
        ...(complete.is_cut_off && {
          chatError: i18n.t('errors.profileChatCutOff'),
          failedQuestion: question,
        }),
      }));
      void pollProfileAfterAnswer(etagBefore ?? useProfileStore.getState().profile?.profile_etag, generation);
      // It has a title there, and stands first.
      void get().loadSessions();
    } catch (failure) {
      if (!isWanted()) return;
      if (isNotFoundError(failure) && find(key)?.remoteSessionId) return await beginAnew(key, question);
      change(key, ({ messages }) => ({
        messages: [...messages.filter(({ id }) => id !== message.id), ...cutOff],
        chatError: apiErrorMessage(failure),
        // What the service has refused would be refused again under the same key.
        failedQuestion: isUnanswered(failure) ? question : { ...question, idempotencyKey: randomId() },
      }));
    } finally {
      own.tellRemoteSessionId(null);
      if (isWanted()) set({ answeringKey: null });
    }
  }

  /** Deleted in another tab: what was said there is gone, and the question begins a new conversation. */
  function beginAnew(key: string, question: OpenQuestion): Promise<void> {
    change(key, ({ messages }) => ({
      remoteSessionId: null,
      messages: messages.slice(messages.findLastIndex(({ role }) => role === 'user')),
    }));
    asked.delete(key);
    return answer(key, question);
  }

  /** The service goes on by itself. Its first line is awaited, since only that tells which conversation this is. */
  function giveUp(key: string): void {
    const question = asked.get(key);
    void question?.remoteSessionId.then(() => question.connection.abort());
    if (get().answeringKey === key) set({ answeringKey: null });
  }

  return {
    ...nothing(),

    setDraft: (draft) => set({ draft }),

    loadSessions: (isVisit = false) => lists.share('all', () => readList(isVisit)),

    async switchSession(key) {
      if (find(key)) await activate(key);
    },

    newSession() {
      const empty = get().sessions.find(
        ({ remoteSessionId, messages }) => !remoteSessionId && !messages.length,
      );
      const session = empty ?? newChatSession();
      set(({ sessions }) => ({
        sessions: [session, ...sessions.filter((one) => one !== session)],
        activeKey: session.key,
      }));
    },

    async deleteSession(key) {
      const session = find(key);
      if (!session) return;
      const generation = sessionGeneration();
      const place = get().sessions.indexOf(session);
      giveUp(key);
      const rest = get().sessions.filter((one) => one.key !== key);
      set({ sessions: rest.length > 0 ? rest : [newChatSession()] });
      void activate(get().activeKey);

      const remoteSessionId = session.remoteSessionId ?? (await asked.get(key)?.remoteSessionId);
      if (!remoteSessionId || !isSessionCurrent(generation)) return;
      deleted.add(remoteSessionId);
      try {
        await api.deleteChatSession(remoteSessionId);
      } catch (failure) {
        // Another tab was first.
        if (isNotFoundError(failure) || !isSessionCurrent(generation)) return;
        deleted.delete(remoteSessionId);
        set(({ sessions }) => ({ sessions: sessions.toSpliced(place, 0, { ...session, remoteSessionId }) }));
        throw failure;
      }
    },

    async ask(text) {
      const question = text.trim();
      if (!question || get().answeringKey) return;
      const { key } = activeChatSession(get());
      change(key, ({ title, messages }) => ({
        title: title || cutText(question, titleLength),
        messages: [...messages, newMessage('user', question)],
        updatedAt: Date.now(),
        chatError: null,
        failedQuestion: null,
      }));
      await answer(key, { text: question, idempotencyKey: randomId() });
    },

    async retryAsk() {
      const { key, failedQuestion } = activeChatSession(get());
      if (!failedQuestion || get().answeringKey) return;
      change(key, () => ({ chatError: null, failedQuestion: null }));
      await answer(key, failedQuestion);
    },

    stopAnswer() {
      const { answeringKey: key } = get();
      if (!key) return;
      giveUp(key);
      // Nothing has been written yet.
      if (find(key)?.messages.at(-1)?.role === 'user')
        change(key, () => ({ failedQuestion: asked.get(key)?.question ?? null }));
    },
  };
});

onSessionReset(() => {
  for (const { connection } of asked.values()) connection.abort();
  asked.clear();
  histories.clear();
  lists.clear();
  deleted.clear();
  useChatStore.setState(nothing());
});

function newlyAsked(question: OpenQuestion): Asked {
  let tellRemoteSessionId: Asked['tellRemoteSessionId'];
  const remoteSessionId = new Promise<string | null>((resolve) => {
    tellRemoteSessionId = resolve;
  });
  return {
    question,
    connection: new AbortController(),
    remoteSessionId,
    tellRemoteSessionId: tellRemoteSessionId!,
  };
}
