import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { useServiceReturn } from '../../../core/ui/useReturn';
import { usePolling } from '../usePolling';
import { applyConferenceLiveEvent, nothingSaid, type ConferenceLiveState } from './liveState';
import { followConferenceSessionEvents } from './sessionEvents';

/** By itself, after a follow that came to nothing. */
const retryMs = 30_000;

interface Heard {
  state: ConferenceLiveState;
  /** The number of the last event in it. */
  upTo: bigint;
}

const nothingHeard: Heard = { state: nothingSaid, upTo: 0n };

interface LiveSession {
  slug: string;
  sessionId: number;
  /** Somebody is speaking. */
  isLive: boolean;
  onEnd: () => void;
}

/** What is said in a session. `trouble` tells why nothing more comes. */
export function useLiveSession({ slug, sessionId, isLive, onEnd }: LiveSession) {
  const { t } = useTranslation();
  const [state, setState] = useState(nothingSaid);
  const [trouble, setTrouble] = useState('');
  const [hasGivenUp, setGivenUp] = useState(false);
  const isFollowing = isLive && !hasGivenUp;
  const shown = useRef(nothingHeard);

  const end = useEffectEvent(onEnd);
  const giveUp = useEffectEvent((reason = t('conference.liveDisconnected')) => {
    setTrouble(reason);
    setGivenUp(true);
  });

  useEffect(() => {
    if (!isFollowing) return;
    const leaving = new AbortController();
    const { signal } = leaving;
    let heard = nothingHeard;
    let isDrawing = false;
    // Whoever comes late gets hours of events at once.
    const draw = () => {
      if (isDrawing) return;
      isDrawing = true;
      requestAnimationFrame(() => {
        isDrawing = false;
        setState(shown.current.state);
      });
    };
    followConferenceSessionEvents({
      slug,
      sessionId,
      signal,
      onEvent(event) {
        heard = { state: applyConferenceLiveEvent(heard.state, event), upTo: event.sequence };
        setTrouble('');
        // Every follow begins with the first event. Until it has come as far as the one before, that one's words stay.
        if (heard.upTo < shown.current.upTo) return;
        shown.current = heard;
        draw();
      },
    }).then(
      (outcome) => {
        if (signal.aborted) return;
        if (outcome === 'exhausted') giveUp();
        else end();
      },
      (failure: unknown) => {
        if (!signal.aborted) giveUp(apiErrorMessage(failure));
      },
    );
    return () => leaving.abort();
  }, [slug, sessionId, isFollowing]);

  // A phone that comes out of a pocket, or back into the network, needs nobody to press a button.
  const isBroken = isLive && hasGivenUp;
  usePolling(isBroken, retryMs, async () => setGivenUp(false));
  useServiceReturn(() => setGivenUp(false));

  function reconnect() {
    setTrouble('');
    setGivenUp(false);
  }
  return { state, trouble, reconnect };
}
