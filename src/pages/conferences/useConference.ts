// A conference as its page shows it, kept current while something can still change.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ConferenceWithSessionsRecord } from '../../api/records/conference';
import { apiErrorMessage, isNotFoundError } from '../../core/errors/apiError';
import { isLatestRequest, nextRequestId } from '../../core/util/latestRequest';
import { loadConference } from './loadConference';
import { usePolling } from '../../core/ui/usePolling';

const pollMs = 5000;
/** Whoever opens a conference before it is published needn't load the page again. */
const notFoundPollMs = 30_000;
const minuteMs = 60_000;

export type ConferenceState =
  | { phase: 'loading' }
  | { phase: 'notFound' }
  | { phase: 'failed'; error: string }
  | {
      phase: 'loaded';
      loaded: ConferenceWithSessionsRecord;
      /** To the minute: what comes next, and how far a talk has got, is reckoned from here. */
      now: Date;
    };

/** The rest of a long schedule, which is read when somebody asks for it. */
export interface RestOfSchedule {
  loading: boolean;
  error: string;
  load: () => Promise<void>;
}

/** As this tab saw them last: whoever comes back from a session doesn't wait. */
const seen = new Map<string, ConferenceWithSessionsRecord>();

/** The slug stays the same for as long as the page lives. */
export function useConference(slug: string): [ConferenceState, RestOfSchedule] {
  const [state, setState] = useState<ConferenceState>(() => {
    const loaded = seen.get(slug);
    return loaded ? { phase: 'loaded', loaded, now: currentMinute() } : { phase: 'loading' };
  });
  const [rest, setRest] = useState({ loading: false, error: '' });
  const requests = useRef(0);
  const loaded = state.phase === 'loaded' ? state.loaded : undefined;
  // A schedule that is shown as a whole stays whole.
  const isWhole = loaded?.sessions_next_page_token === '';

  const read = useCallback(
    async (whole: boolean) => {
      const request = nextRequestId(requests);
      const answer = await loadConference(slug, whole);
      if (!isLatestRequest(requests, request)) return;
      seen.set(slug, answer);
      setState((last) => withAnswer(last, answer));
    },
    [slug],
  );
  useEffect(() => {
    read(seen.get(slug)?.sessions_next_page_token === '').catch((failure: unknown) => {
      // Withdrawn since this tab saw it.
      if (isNotFoundError(failure)) seen.delete(slug);
      setState((last) => (seen.has(slug) ? last : withFailure(failure)));
    });
    return () => {
      nextRequestId(requests);
    };
  }, [slug, read]);

  const mayChange = loaded
    ? loaded.sessions.length === 0 || loaded.sessions.some(({ live, has_minutes }) => live || !has_minutes)
    : state.phase !== 'loading';
  const pauseMs = state.phase === 'notFound' ? notFoundPollMs : pollMs;
  usePolling(mayChange && !rest.loading, pauseMs, () =>
    read(isWhole).catch((failure: unknown) => {
      // What is on the page stays there; it is read again soon.
      if (!loaded) setState(withFailure(failure));
    }),
  );

  async function loadRest() {
    setRest({ loading: true, error: '' });
    try {
      await read(true);
      setRest({ loading: false, error: '' });
    } catch (failure) {
      setRest({ loading: false, error: apiErrorMessage(failure) });
    }
  }
  return [state, { ...rest, load: loadRest }];
}

/** An answer that says nothing new changes nothing on the page. */
function withAnswer(last: ConferenceState, answer: ConferenceWithSessionsRecord): ConferenceState {
  const now = currentMinute();
  if (last.phase !== 'loaded') return { phase: 'loaded', loaded: answer, now };
  const isSame = JSON.stringify(last.loaded) === JSON.stringify(answer);
  if (isSame && last.now.getTime() === now.getTime()) return last;
  return { phase: 'loaded', loaded: isSame ? last.loaded : answer, now };
}

function withFailure(failure: unknown): ConferenceState {
  return isNotFoundError(failure)
    ? { phase: 'notFound' }
    : { phase: 'failed', error: apiErrorMessage(failure) };
}

function currentMinute(): Date {
  return new Date(Math.floor(Date.now() / minuteMs) * minuteMs);
}
