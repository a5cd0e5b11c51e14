// Where the next recording goes: to the user alone, or to a conference session as well.
import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import { api } from '../../../core/http/api';
import { routes } from '../../../core/routes';
import { useLoad } from '../../../core/ui/useLoad';
import { useTabNavigation } from '../../../core/ui/useTabNavigation';
import { useRecorderStore, type ConferenceRecordingTarget } from '../../../recording/recorder/recorderStore';
import { loadConferenceTargets, type ConferenceTargets } from './conferenceTargets';

export interface RecordingDestination {
  target: ConferenceRecordingTarget | null;
  candidates: readonly ConferenceRecordingTarget[];
  /** The requested session is being looked up. */
  loading: boolean;
  /** Why the requested session can't be recorded. */
  error: string | null;
  /** The requested session has a recording already. */
  taken: ConferenceTargets['taken'];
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
  const { value, loading, error, reload } = useLoad(
    `${slug} ${request?.sessionId}`,
    () => loadConferenceTargets(request),
    { keepLast: true },
  );
  const candidates = error ? [] : (value?.candidates ?? []);
  const requested = loading || error ? undefined : value?.requested;
  const taken = loading || error ? undefined : value?.taken;
  const isRequested = request !== undefined;

  useEffect(() => {
    if (requested) setTarget(requested);
    else if (!isRequested || error || taken) setTarget(null);
  }, [requested, isRequested, error, taken, setTarget]);

  return {
    target,
    candidates,
    loading: isRequested && loading,
    error: isRequested ? error : null,
    taken: isRequested ? taken : undefined,
    async detach() {
      const { conference_id, session_id } = taken!.session;
      await api.detachSessionMoment(conference_id, session_id);
      reload();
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
