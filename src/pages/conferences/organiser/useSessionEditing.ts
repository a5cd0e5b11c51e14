// A session's way from the editor to the service. Whatever fails, what was typed stays in the form.
import { useState } from 'react';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { dropDraft } from '../../../core/unsaved/drafts';
import { useUnsavedForm } from '../../../core/unsaved/useUnsavedForm';
import { isConferenceEtagConflict, type SessionInput } from '../../../core/conference/editing';
import { apiErrorMessage, isNotFoundError } from '../../../core/errors/apiError';
import { api } from '../../../core/http/api';
import { createKey } from '../../../core/util/createKey';
import type { OpenedSession } from './openSession';
import { loadAllSessions } from './ownConferences';
import { holds, toSessionForm } from './sessionForm';

type Action = 'save' | 'publish' | 'delete' | 'reload';
export type EditingProblem = 'conflict' | { message: string };

export function useSessionEditing({
  conferenceId,
  session: opened,
  blank,
  timeZone,
  draftSubject,
  draft,
}: OpenedSession) {
  /** As the service has it, or had it last. */
  const [session, setSession] = useState(opened);
  const [isNew, setNew] = useState(!opened);
  const fields = useUnsavedForm(draftSubject, session ? toSessionForm(session, timeZone) : blank, draft);
  const [busy, setBusy] = useState<Action>();
  const [problem, setProblem] = useState<EditingProblem>();
  const [key] = useState(createKey);

  /** Answers nothing when it failed. */
  async function run<Result>(action: Action, work: () => Promise<Result>): Promise<Result | undefined> {
    if (busy) return undefined;
    setBusy(action);
    setProblem(undefined);
    try {
      return await work();
    } catch (failure) {
      // Deleted by somebody else: what stands in the form can still be saved, as a new session.
      if (isNotFoundError(failure)) setNew(true);
      setProblem(isConferenceEtagConflict(failure) ? 'conflict' : { message: apiErrorMessage(failure) });
      return undefined;
    } finally {
      setBusy(undefined);
    }
  }

  async function readAgain(sessionId: number): Promise<ConferenceSessionRecord | undefined> {
    const sessions = await loadAllSessions(conferenceId);
    return sessions.find(({ session_id }) => session_id === sessionId);
  }

  async function send(input: SessionInput): Promise<ConferenceSessionRecord> {
    if (isNew || !session) return api.createConferenceSession(conferenceId, input, key.keyFor(input));
    const { session_id: id, etag } = session;
    try {
      return await api.updateConferenceSession(conferenceId, id, input, etag);
    } catch (failure) {
      if (!isConferenceEtagConflict(failure)) throw failure;
      // Perhaps with our own earlier save, whose answer was lost on the way.
      const latest = await readAgain(id).catch(() => undefined);
      if (latest && holds(latest, input)) return latest;
      throw failure;
    }
  }

  return {
    /** None while it is to be created. */
    session: isNew ? undefined : session,
    fields,
    busy,
    problem,
    save: (input: SessionInput) =>
      run('save', async () => {
        const saved = await send(input);
        // At once, since the editor may have been left meanwhile.
        dropDraft(draftSubject);
        return saved;
      }),
    /** Shows it to everybody, or hides it again; the form keeps its changes. */
    togglePublished: ({ session_id, published, etag }: ConferenceSessionRecord) =>
      run('publish', async () => {
        const changed = await api.publishConferenceSession(conferenceId, session_id, !published, etag);
        setSession(changed);
        return changed;
      }),
    remove: ({ session_id, etag }: ConferenceSessionRecord) =>
      run('delete', async () => {
        await api.deleteConferenceSession(conferenceId, session_id, etag).catch((failure: unknown) => {
          // Somebody else was quicker.
          if (!isNotFoundError(failure)) throw failure;
        });
        dropDraft(draftSubject);
        return true;
      }),
    /** After a conflict: the changes, made again on what others have saved. */
    rejoin: ({ session_id }: ConferenceSessionRecord) =>
      run('reload', async () => {
        const latest = await readAgain(session_id);
        if (latest) setSession(latest);
      }),
  };
}
