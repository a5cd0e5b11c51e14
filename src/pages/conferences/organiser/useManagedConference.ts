// A conference as its organiser's console shows it: with all its sessions, kept current, and one change at a time.
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import { isConferenceEtagConflict } from '../../../core/conference/editing';
import { apiErrorMessage, isNotFoundError } from '../../../core/errors/apiError';
import { api } from '../../../core/http/api';
import { onSessionReset } from '../../../core/session/generation';
import { useToast } from '../../../core/ui/toast';
import { isLatestRequest, nextRequestId } from '../../../core/util/latestRequest';
import { usePolling } from '../../../core/ui/usePolling';
import { loadAllSessions, loadOwnConferences } from './ownConferences';

/** Recordings begin and end elsewhere. */
const pollMs = 10_000;

export interface ManagedConference {
  conference: ConferenceRecord;
  sessions: ConferenceSessionRecord[];
  /** The other conferences of this organiser, as they were when the console was opened first. */
  others: ConferenceRecord[];
}

export interface Operations {
  /** What is being done, such as "12:publish"; none while idle. */
  busy: string | undefined;
  /**
   * One change at a time, then all is read again. A failure is told in a toast.
   * @returns whether it went well
   */
  run: (key: string, work: () => Promise<unknown>) => Promise<boolean>;
}

/** As this tab saw them last: whoever comes back from a session doesn't wait. */
const seen = new Map<string, ManagedConference>();
onSessionReset(() => seen.clear());

interface ConsoleState {
  /** What was read last; it stays when the next reading fails. */
  managed?: ManagedConference;
  problem?: 'notOrganizer' | { message: string };
}

/** The slug stays the same for as long as the page lives. */
export function useManagedConference(slug: string) {
  const { t } = useTranslation();
  const showToast = useToast();
  const [state, setState] = useState<ConsoleState>(() => ({ managed: seen.get(slug) }));
  const [busy, setBusy] = useState<string>();
  const requests = useRef(0);

  const refresh = useCallback(async () => {
    const request = nextRequestId(requests);
    const answer = await readState(slug);
    if (isLatestRequest(requests, request)) setState((last) => withAnswer(last, answer));
  }, [slug]);

  useEffect(() => {
    void refresh();
    return () => {
      nextRequestId(requests);
    };
  }, [refresh]);
  usePolling(state.problem !== 'notOrganizer' && !busy, pollMs, refresh);

  async function run(key: string, work: () => Promise<unknown>): Promise<boolean> {
    if (busy) return false;
    setBusy(key);
    try {
      await work();
      await refresh();
      return true;
    } catch (failure) {
      const isOutdated = isConferenceEtagConflict(failure);
      if (isOutdated) await refresh();
      showToast(isOutdated ? t('conference.manage.changedElsewhere') : apiErrorMessage(failure), 'error');
      return false;
    } finally {
      setBusy(undefined);
    }
  }
  return { ...state, refresh, operations: { busy, run } satisfies Operations };
}

async function readState(slug: string): Promise<ConsoleState> {
  try {
    const managed = await loadManaged(slug, seen.get(slug));
    if (!managed) return { problem: 'notOrganizer' };
    seen.set(slug, managed);
    return { managed };
  } catch (failure) {
    // An administrator has handed it over.
    if (isNotFoundError(failure)) {
      seen.delete(slug);
      return { problem: 'notOrganizer' };
    }
    return { problem: { message: apiErrorMessage(failure) } };
  }
}

/** An answer that says nothing new draws nothing anew. */
function withAnswer(last: ConsoleState, { managed, problem }: ConsoleState): ConsoleState {
  if (problem === 'notOrganizer') return { problem };
  const isNews = managed && JSON.stringify(managed) !== JSON.stringify(last.managed);
  return { managed: isNews ? managed : last.managed, problem };
}

/** None when the user doesn't organise it. */
async function loadManaged(
  slug: string,
  known: ManagedConference | undefined,
): Promise<ManagedConference | undefined> {
  if (known) {
    const { conference_id: id } = known.conference;
    const [{ conference }, sessions] = await Promise.all([
      api.getOrganizerConference(id),
      loadAllSessions(id),
    ]);
    return { conference, sessions, others: known.others };
  }
  const own = await loadOwnConferences();
  const conference = own.find((one) => one.slug === slug);
  return (
    conference && {
      conference,
      sessions: await loadAllSessions(conference.conference_id),
      others: own.filter((one) => one !== conference),
    }
  );
}
