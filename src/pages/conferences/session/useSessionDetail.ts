// A session as visitors see it: what the programme says, and its minutes as far as they are written.
import { startTransition, useCallback, useEffect, useRef, useState } from 'react';
import type { ConferenceSessionDetailRecord } from '../../../api/records/conference';
import { apiErrorMessage, isNotFoundError } from '../../../core/errors/apiError';
import { api } from '../../../core/http/api';
import { isLatestRequest, nextRequestId } from '../../../core/util/latestRequest';

export type SessionState =
  | { phase: 'loading' }
  | { phase: 'notFound' }
  | { phase: 'failed'; error: string }
  | { phase: 'loaded'; detail: ConferenceSessionDetailRecord };

export function useSessionDetail(slug: string, sessionId: number) {
  const [state, setState] = useState<SessionState>({ phase: 'loading' });
  const requests = useRef(0);

  const read = useCallback(async () => {
    const request = nextRequestId(requests);
    const next = await api.getConferenceSession(slug, sessionId).then(withDetail, withFailure);
    // The minutes of a long talk are drawn in steps, so that the page answers meanwhile.
    if (isLatestRequest(requests, request)) startTransition(() => setState(next));
  }, [slug, sessionId]);

  useEffect(() => {
    void read();
    return () => {
      nextRequestId(requests);
    };
  }, [read]);
  return { state, read };
}

type Change = (last: SessionState) => SessionState;

/** Whoever reads the words while the minutes are being made isn't disturbed by the same words again. */
function withDetail(detail: ConferenceSessionDetailRecord): Change {
  return (last) =>
    last.phase === 'loaded' && JSON.stringify(last.detail) === JSON.stringify(detail)
      ? last
      : { phase: 'loaded', detail };
}

/** What is on the page stays there, unless the organiser has withdrawn it. */
function withFailure(failure: unknown): Change {
  if (isNotFoundError(failure)) return () => ({ phase: 'notFound' });
  return (last) => (last.phase === 'loaded' ? last : { phase: 'failed', error: apiErrorMessage(failure) });
}
