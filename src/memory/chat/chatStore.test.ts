/*
 * Drives the chat store against a service played by the test. Each question the store sends is
 * caught in `heard` with its callbacks, so that the test decides when a piece arrives, when the
 * answer is complete and when it fails. Lists and histories are built from `kept` at the moment
 * they are asked for, so a change to `kept` shows at the next read. Asking settles only once the
 * answer has ended: a test starts it without waiting, waits for the question to be heard, answers
 * it, and then looks at the store.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChatAnswerRecord, ChatMessageRecord } from '../../api/records/chat';
import { ServiceError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { startLanguage } from '../../core/language/i18n';
import { resetSessionState } from '../../core/session/generation';
import { activeChatSession, useChatStore } from './chatStore';

vi.mock('../../core/http/api', () => ({
  api: {
    getProfile: vi.fn(),
    chatWithProfileStream: vi.fn(),
    listChatSessions: vi.fn(),
    getChatSessionMessages: vi.fn(),
    deleteChatSession: vi.fn(),
  },
}));

const service = vi.mocked(api);
const store = () => useChatStore.getState();
const shown = () => activeChatSession(store());
const texts = () => shown().messages.map(({ text }) => text);
const gone = new ServiceError('gone', { status: 404 });

type Streamed = Parameters<typeof api.chatWithProfileStream>;

/** A question that has reached the service, for the test to answer. */
interface Heard {
  text: string;
  sessionId: string | undefined;
  idempotencyKey: string;
  signal: AbortSignal;
  write: (piece: string, sessionId?: string) => void;
  complete: (answer: Partial<ChatAnswerRecord>) => void;
  fail: (failure: Error) => void;
}

let heard: Heard[];
/**
 * Counts from one over the whole test: `nextQuestion(2)` is the second question heard since the
 * test began, however many were fetched before. The rejection makes `waitFor` try again until it
 * is there.
 */
const nextQuestion = (count = 1) =>
  vi.waitFor(() => heard[count - 1] ?? Promise.reject(new Error('unheard')));

/** The service's conversations, each with its messages. */
let kept: Record<string, string[]>;

function listed(id: string) {
  return { session_id: id, title: `Title ${id}`, message_count: kept[id]!.length };
}

function messagesOf(id: string): ChatMessageRecord[] {
  return kept[id]!.map((content, index) => {
    // The place decides who speaks: of `['A?', 'A.']` the first is the user's with id `a.0`, the
    // second the assistant's with id `a.1`. Text replaced at the same place keeps its id.
    const role = index % 2 === 0 ? 'user' : 'assistant';
    return { message_id: `${id}.${index}`, role, content, references: [] };
  });
}

beforeEach(async () => {
  // This also drops implementations and unused one-time results, so it must come before those set
  // below.
  vi.resetAllMocks();
  await startLanguage('en');
  heard = [];
  kept = {};
  service.chatWithProfileStream.mockImplementation(
    (...[text, sessionId, onDelta, signal, options]: Streamed) =>
      new Promise((resolve, reject) => {
        // An aborted request has to end, or the store would wait for its answer for ever.
        signal!.addEventListener('abort', () => reject(new Error('aborted')));
        heard.push({
          text,
          sessionId,
          idempotencyKey: options!.idempotencyKey!,
          signal: signal!,
          write(piece, id) {
            // The id goes first, so the store knows the conversation before it writes the piece.
            if (id) options!.onSession!(id);
            onDelta!(piece);
          },
          complete: (answer) => resolve({ session_id: '', answer: '', references: [], ...answer }),
          fail: reject,
        });
      }),
  );
  service.listChatSessions.mockImplementation(async () => ({
    sessions: Object.keys(kept).map(listed),
    next_page_token: '',
  }));
  service.getChatSessionMessages.mockImplementation(async (id) => {
    if (!kept[id]) throw gone;
    return { session: listed(id), messages: messagesOf(id), next_page_token: '' };
  });
});
// The store lives as long as the module. The reset aborts open questions and forgets deleted ids,
// so nothing reaches the next test.
afterEach(() => resetSessionState('signed-out'));

test('an answer grows where its question was asked, also while another conversation is shown', async () => {
  kept = { old: ['Before?', 'Yes.'] };
  await store().loadSessions();
  const asking = store().ask(' Who was it that I met on Tuesday? ');
  const question = await nextQuestion();
  question.write('On Tues', 'new');
  expect(texts()).toEqual(['Who was it that I met on Tuesday?', 'On Tues']);
  // The key stays the same when the conversation gets its id on the service, so it still leads
  // back here later.
  const { key } = shown();

  await store().switchSession('old');
  question.write('day: Tom.');
  // Refused without a trace, since one question is still being answered: no message is added, and
  // `heard` stays at one.
  await store().ask('Not now');
  expect(texts()).toEqual(['Before?', 'Yes.']);
  const references = [{ external_id: '7', content: 'Lunch', moment_id: 7 }];
  // Has to be there before the answer completes, because the store then reads the list again.
  kept.new = ['Who was it that I met on Tuesday?', 'Tom, on Tuesday.'];
  question.complete({ answer: 'Tom, on Tuesday.', references });
  await asking;

  // `ask` does not wait for that reading of the list, so the titles may come later.
  await vi.waitFor(() =>
    expect(store().sessions.map(({ title }) => title)).toEqual(['Title old', 'Title new']),
  );
  await store().switchSession(key);
  expect(shown().messages.at(-1)).toMatchObject({ text: 'Tom, on Tuesday.', references });
  expect(heard).toHaveLength(1);
  expect(store().answeringKey).toBeNull();
});

test('a failed answer leaves its question, which can be asked again', async () => {
  const asking = store().ask('Who?');
  const first = await nextQuestion();
  first.write('Per', 'one');
  first.fail(new Error('No idea'));
  await asking;
  // The piece 'Per' is taken away again; only an answer that was cut off earlier would be put
  // back.
  expect(texts()).toEqual(['Who?']);
  expect(shown()).toMatchObject({ chatError: 'No idea', failedQuestion: { text: 'Who?' } });

  const again = store().retryAsk();
  const second = await nextQuestion(2);
  expect(second).toMatchObject({ text: 'Who?', sessionId: 'one' });
  // The service has refused the first attempt, and would refuse the same key again.
  expect(second.idempotencyKey).not.toBe(first.idempotencyKey);
  second.complete({ answer: 'Tom.' });
  await again;
  expect(texts()).toEqual(['Who?', 'Tom.']);
});

test('an answer that was cut off says so, and stands until the rest has come', async () => {
  const asking = store().ask('Who?');
  const first = await nextQuestion();
  first.write('Tom and', 'one');
  // The service holds one message where the conversation shows two. Reading the list must not take
  // the unfinished answer away.
  kept.one = ['Who?'];
  first.complete({ answer: 'Tom and', is_cut_off: true });
  await asking;
  expect(shown().chatError).toBe('The connection was lost before this answer was complete.');

  void store().retryAsk();
  const lost = await nextQuestion(2);
  // A cut-off answer keeps its question as it was, key included.
  expect(lost.idempotencyKey).toBe(first.idempotencyKey);
  lost.fail(new TypeError('Failed to fetch'));
  await vi.waitFor(() => expect(shown().chatError).toContain('can’t be reached'));
  expect(texts()).toEqual(['Who?', 'Tom and']);

  void store().retryAsk();
  const second = await nextQuestion(3);
  expect(texts()).toEqual(['Who?', 'Tom and']);
  second.complete({ answer: 'Tom and Elin.' });
  await vi.waitFor(() => expect(texts()).toEqual(['Who?', 'Tom and Elin.']));
  expect(shown()).toMatchObject({ chatError: null, failedQuestion: null });
});

test('conversations that can not be listed are missing until they can', async () => {
  kept = { a: ['A?', 'A.'] };
  service.listChatSessions.mockRejectedValueOnce(new ServiceError('busy', { status: 503 }));
  // Does not reject: the store catches the failure and notes it in `list`.
  await store().loadSessions();
  expect(store().list).toBe('missing');
  await store().loadSessions();
  service.listChatSessions.mockRejectedValueOnce(new ServiceError('busy', { status: 503 }));
  await store().loadSessions();
  expect(store().list).toBe('read');
});

test('what was written stays when the user stops it; what follows belongs to the same conversation', async () => {
  void store().ask('Who?');
  const first = await nextQuestion();
  store().stopAnswer();
  expect(shown()).toMatchObject({ chatError: null, failedQuestion: { text: 'Who?' } });
  // Stopping has freed the store for another question, but this one waits until the first has told
  // its conversation; otherwise it would begin a second one.
  void store().ask('When?');
  await Promise.resolve();
  expect(heard).toHaveLength(1);
  // Only now is known which conversation it is.
  first.write('Tom', 'one');
  // The first piece told the id, which both aborts the first request and lets the second go out.
  // Its text 'Tom' is dropped, as nobody wants that answer any more.
  const second = await nextQuestion(2);
  expect(first.signal.aborted).toBe(true);
  expect(second.sessionId).toBe('one');
  second.write('On Tues');
  store().stopAnswer();
  second.write('day');
  expect(texts()).toEqual(['Who?', 'When?', 'On Tues']);
  // Part of the answer was written before the stop, so the question doesn't count as failed.
  expect(shown().failedQuestion).toBeNull();
});

test('a lost answer is asked for again, not given a second time', async () => {
  const asking = store().ask('Who?');
  const lost = await nextQuestion();
  lost.fail(new TypeError('Failed to fetch'));
  await asking;
  void store().retryAsk();
  expect((await nextQuestion(2)).idempotencyKey).toBe(lost.idempotencyKey);
});

test('a conversation that the service keeps comes back, one that it has deleted does not', async () => {
  kept = { a: ['A?', 'A.'], b: ['B?', 'B.'] };
  await store().loadSessions();
  await store().switchSession('a');
  service.deleteChatSession.mockRejectedValueOnce(new Error('busy'));
  const deletion = store().deleteSession('a');
  // It disappears before the service has answered, and returns only because the deletion fails.
  expect(store().sessions.some(({ key }) => key === 'a')).toBe(false);
  await expect(deletion).rejects.toThrow('busy');
  expect(store().sessions.some(({ key }) => key === 'a')).toBe(true);

  // The service still lists it while it is being deleted.
  service.deleteChatSession.mockResolvedValueOnce();
  // The order matters: `deleteSession` notes the id as deleted before it first waits, so the list
  // read beside it leaves 'a' out though `kept` still has it.
  await Promise.all([store().deleteSession('a'), store().loadSessions()]);
  expect(store().sessions.map(({ remoteSessionId }) => remoteSessionId)).toEqual([null, 'b']);
});

test('a conversation whose first answer is on its way is deleted on the service too', async () => {
  void store().ask('Who?');
  const question = await nextQuestion();
  const deletion = store().deleteSession(shown().key);
  // The last conversation was removed, so an empty one has taken its place.
  expect(shown().messages).toEqual([]);
  // The deletion has waited for this id; without it there would be nothing to name to the service.
  question.write('Tom', 'one');
  await deletion;
  expect(service.deleteChatSession).toHaveBeenCalledWith('one');
  expect(store().sessions).toHaveLength(1);
});

test('what another tab has done to the conversation shows', async () => {
  kept = { a: ['A?', 'A.'] };
  await store().loadSessions();
  await store().switchSession('a');
  kept.a!.push('And?', 'That is all.');
  await store().loadSessions();
  await vi.waitFor(() => expect(texts()).toEqual(['A?', 'A.', 'And?', 'That is all.']));

  // Its moment was deleted, and the answer no longer quotes it.
  kept.a![1] = 'Gone.';
  // The number of messages is still four, so the list alone can't tell of the change. As a visit,
  // it has the history read again.
  await store().loadSessions(true);
  await vi.waitFor(() => expect(texts()).toEqual(['A?', 'Gone.', 'And?', 'That is all.']));

  delete kept.a;
  const asking = store().ask('Really?');
  // A 404 for a known conversation makes the store drop what was said before the question and ask
  // it again without an id.
  (await nextQuestion()).fail(gone);
  const anew = await nextQuestion(2);
  expect(anew.sessionId).toBeUndefined();
  kept.b = ['Really?', 'Yes.'];
  anew.write('Y', 'b');
  anew.complete({ answer: 'Yes.' });
  await asking;
  expect(texts()).toEqual(['Really?', 'Yes.']);

  // What has not changed is not drawn anew.
  const ids = shown().messages.map(({ id }) => id);
  await store().loadSessions(true);
  await vi.waitFor(() => expect(shown()).toMatchObject({ remoteSessionId: 'b', historyLoaded: true }));
  // Equal ids show that the messages were kept, though the history was read anew.
  expect(shown().messages.map(({ id }) => id)).toEqual(ids);
});
