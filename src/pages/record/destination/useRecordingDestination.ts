// Where the next recording goes: to the user alone, or to a conference session as well.
import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import { api } from '../../../core/http/api';
import { routes } from '../../../core/routes';
import { useLoad } from '../../../core/ui/useLoad';
import { usePolling } from '../../../core/ui/usePolling';
import { useTabNavigation } from '../../../core/ui/useTabNavigation';
import { useRecorderStore, type ConferenceRecordingTarget } from '../../../recording/recorder/recorderStore';
import { loadConferenceTargets, type Candidate, type ConferenceTargets } from './conferenceTargets';

const livePollMs = 3000;

export interface RecordingDestination {
  target: ConferenceRecordingTarget | null;
  candidates: readonly Candidate[];
  /** The requested session is being looked up. */
  loading: boolean;
  /** Why the requested session can't be recorded. */
  error: string | null;
  /** Of the requested session, which has a recording already. */
  recorded: ConferenceTargets['recorded'];
  /** Takes that recording out of the session; it stays in the timeline. */
  detach: () => Promise<void>;
  /** The address names a conference: recording without a session of it would be a mistake. */
  isConferenceRequested: boolean;
  choosePrivate: () => void;
  chooseConference: (target?: ConferenceRecordingTarget) => void;
  retry: () => void;
}

export function useRecordingDestination(): RecordingDestination {
  const [query] = useSearchParams();
  const goTo = useTabNavigation();
  const slug = query.get('conference')?.trim() ?? '';
  const session = Number(query.get('session'));
  const request = slug && Number.isInteger(session) && session > 0 ? { slug, sessionId: session } : undefined;

  const target = useRecorderStore((state) => state.conferenceTarget);
  const setTarget = useRecorderStore((state) => state.setConferenceTarget);
  const key = `${slug} ${request?.sessionId}`;
  const { value, error, reload } = useLoad(
    key,
    async () => ({ ...(await loadConferenceTargets(request)), key }),
    { keepLast: true },
  );
  const candidates = error ? [] : (value?.candidates ?? []);
  const answer = value?.key === key && !error ? value : undefined;
  const { requested, recorded } = answer ?? {};
  const isRequested = request !== undefined;
  const isLive = recorded?.isLive === true;
  // Once its recorder is gone, the talk can go on here.
  usePolling(isLive, livePollMs, reload);

  useEffect(() => {
    if (requested) setTarget(requested);
    else if (!isRequested || error || isLive) setTarget(null);
  }, [requested, isRequested, error, isLive, setTarget]);

  return {
    target,
    candidates,
    loading: isRequested && !answer && !error,
    error: isRequested ? error : null,
    recorded,
    async detach() {
      const { conference_id, session_id } = recorded!.session;
      await api.detachSessionMoment(conference_id, session_id);
      await reload();
    },
    isConferenceRequested: slug !== '',
    choosePrivate() {
      setTarget(null);
      goTo(routes.record);
    },
    chooseConference(chosen = target ?? candidates[0]) {
      if (!chosen) return;
      setTarget(chosen);
      goTo(routes.conferenceRecord(chosen.conference_slug, chosen.session_id));
    },
    retry: reload,
  };
}
