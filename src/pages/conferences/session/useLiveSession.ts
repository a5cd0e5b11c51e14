import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { currentLanguage } from '../../../core/language/i18n';
import { useServiceReturn } from '../../../core/ui/useReturn';
import { usePolling } from '../../../core/ui/usePolling';
import { applyConferenceLiveEvent, nothingSaid, type ConferenceLiveState } from './liveState';
import { followConferenceSessionEvents } from './sessionEvents';

/** By itself, after a follow that came to nothing. */
const retryMs = 30_000;
/** A connection that is made anew, as after a break in the talk, takes less. */
const noticeableMs = 1000;
/** Whoever comes late gets hours of events at once; a phone needs some milliseconds for each of these. */
const eventsPerFrame = 200;

interface Heard {
  state: ConferenceLiveState;
  /** The number of the last event in it. */
  upTo: bigint;
}

const nothingHeard: Heard = { state: nothingSaid, upTo: 0n };

interface LiveSession {
  slug: string;
  sessionId: number;
  /** Names what is being recorded; none while nobody speaks. The words of another one have nothing to do with those before. */
  recording?: string;
  /** The connection was broken for a while: the organiser may have changed the session. */
  onReturn: () => void;
  onEnd: () => void;
}

/** What is said in a session. `isBroken` while nothing can come, and `trouble` tells why when it takes longer. */
export function useLiveSession({ slug, sessionId, recording, onReturn, onEnd }: LiveSession) {
  const { t } = useTranslation();
  const [state, setState] = useState(nothingSaid);
  const [trouble, setTrouble] = useState('');
  const [isBroken, setBroken] = useState(false);
  /** The recording that could not be had. */
  const [lost, setLost] = useState<string>();
  // Notes come in several languages, of which one is kept: for another one, all are read again.
  const language = currentLanguage();
  const followed = recording === lost ? undefined : recording;
  const shown = useRef(nothingHeard);
  const [draw] = useState(() => createDrawing(setState));

  const comeBack = useEffectEvent(onReturn);
  const end = useEffectEvent(onEnd);
  const giveUp = useEffectEvent((reason = t('conference.liveDisconnected')) => {
    setTrouble(reason);
    setBroken(true);
    setLost(recording);
  });

  useEffect(() => {
    if (followed === undefined) return;
    const leaving = new AbortController();
    const { signal } = leaving;
    let heard = nothingHeard;
    let breaking: ReturnType<typeof setTimeout> | undefined;
    followConferenceSessionEvents({
      slug,
      sessionId,
      signal,
      onReturn: () => comeBack(),
      onConnection(stands) {
        if (signal.aborted) return;
        if (!stands) {
          breaking ??= setTimeout(() => setBroken(true), noticeableMs);
          return;
        }
        clearTimeout(breaking);
        breaking = undefined;
        setBroken(false);
      },
      onEvent(event) {
        heard = { state: applyConferenceLiveEvent(heard.state, event, language), upTo: event.sequence };
        setTrouble('');
        // Every follow begins with the first event. Until it has come as far as the one before, that one's words stay.
        if (heard.upTo < shown.current.upTo) return;
        shown.current = heard;
        draw(heard.state);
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
    return () => {
      clearTimeout(breaking);
      leaving.abort();
    };
  }, [slug, sessionId, followed, language, draw]);

  // A phone that comes out of a pocket, or back into the network, needs nobody to press a button.
  const isLost = recording !== undefined && recording === lost;
  usePolling(isLost, retryMs, async () => setLost(undefined));
  useServiceReturn(() => setLost(undefined));

  function reconnect() {
    setTrouble('');
    setLost(undefined);
  }
  return { state, isBroken, trouble, reconnect };
}

/** To be called with the state after each event. A frame shows the newest one, but no more than so many events further. */
function createDrawing(show: (state: ConferenceLiveState) => void) {
  const waiting: ConferenceLiveState[] = [];
  let eventsInLast = 0;

  function drawNext() {
    // Otherwise a slow phone would put several frames together again.
    flushSync(() => show(waiting.shift()!));
    if (waiting.length > 0) requestAnimationFrame(drawNext);
  }
  return (state: ConferenceLiveState) => {
    if (waiting.length === 0) requestAnimationFrame(drawNext);
    if (waiting.length === 0 || eventsInLast === eventsPerFrame) {
      waiting.push(state);
      eventsInLast = 0;
    }
    waiting[waiting.length - 1] = state;
    eventsInLast += 1;
  };
}
