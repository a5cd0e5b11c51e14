// Sits in a text field: while it is held, what the user says is written behind what he has typed.
import { Mic, RotateCcw } from 'lucide-react';
import { useEffect, useRef, useState, type KeyboardEvent, type MouseEvent, type PointerEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { DictationScene } from '../../api/records/dictation';
import { api } from '../../core/http/api';
import { useToast } from '../../core/ui/toast';
import { cachedDictationCapabilities, canDictate } from './dictationCapabilities';
import './dictation.css';
import {
  startDictationSession,
  type DictationResult,
  type DictationSession,
  type DictationStatus,
} from './dictationSession';
import { dictationEditDistance, joinDictationText } from './dictationText';

/** Whoever lets go so soon has tapped, and expects it to go on listening. */
const tapMs = 500;

interface DictationButtonProps {
  scene: DictationScene;
  value: string;
  onChange: (text: string) => void;
  disabled: boolean;
  /** The field is read-only while the status is not idle. */
  onStatusChange?: (status: DictationStatus) => void;
}

/** The raw words, for whom the refined ones say something else. */
interface RevertOffer {
  baseline: string;
  result: DictationResult;
}

/** What has been typed behind the refined words; nothing once they were changed or sent, when there is nothing to go back to. */
function typedBehind(value: string, { baseline, result }: RevertOffer): string | undefined {
  const written = joinDictationText(baseline, result.refined_text);
  return value.startsWith(written) ? value.slice(written.length) : undefined;
}

export function DictationButton({ scene, value, onChange, disabled, onStatusChange }: DictationButtonProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const [available, setAvailable] = useState(false);
  const [status, setStatus] = useState<DictationStatus>('idle');
  const [offer, setOffer] = useState<RevertOffer>();
  const session = useRef<DictationSession>(undefined);
  /** Counts the presses: what an earlier one has begun is dropped. */
  const press = useRef(0);
  /** The pointer, or the key, that holds the button. */
  const heldBy = useRef<number | 'key' | 'screen reader'>(undefined);
  const heldSince = useRef(0);

  useEffect(() => {
    let isGone = false;
    void cachedDictationCapabilities().then((capabilities) => {
      if (!isGone) setAvailable(canDictate(capabilities, scene));
    });
    return () => {
      isGone = true;
    };
  }, [scene]);

  useEffect(
    () => () => {
      press.current += 1;
      session.current?.cancel();
    },
    [],
  );

  /** Words arrive long after the press, when the field may have been rendered anew. */
  const field = useRef({ onChange, onStatusChange });
  useEffect(() => {
    field.current = { onChange, onStatusChange };
  });

  function show(next: DictationStatus): void {
    // A button that is released by being switched off hears nothing of it.
    if (next === 'idle') heldBy.current = undefined;
    setStatus(next);
    field.current.onStatusChange?.(next);
  }

  async function begin(): Promise<void> {
    const own = ++press.current;
    const isCurrent = () => press.current === own;
    const baseline = value;
    setOffer(undefined);
    show('connecting');
    const capabilities = await cachedDictationCapabilities();
    if (!isCurrent()) return;
    if (!canDictate(capabilities, scene)) {
      show('idle');
      return;
    }
    const writeBehind = (text: string) => {
      if (isCurrent() && text) field.current.onChange(joinDictationText(baseline, text));
    };
    let refined = '';
    session.current = startDictationSession({
      scene,
      capabilities,
      onStatus: (next) => isCurrent() && show(next),
      onPartial: writeBehind,
      onRawFinal: writeBehind,
      onRefineDelta: (delta) => writeBehind((refined += delta)),
      onCompleted(result) {
        const { refined_text: refinedText, raw_text: rawText } = result;
        writeBehind(refinedText || rawText);
        if (isCurrent() && refinedText && rawText && refinedText !== rawText) setOffer({ baseline, result });
      },
      onFailed: (message) => isCurrent() && showToast(message, 'error'),
    });
  }

  /** Let go of before anything could be said: nothing has been recorded yet. */
  function letGo(end: 'stop' | 'cancel'): void {
    heldBy.current = undefined;
    if (session.current) session.current[end]();
    else if (status === 'connecting') {
      press.current += 1;
      show('idle');
    }
    if (end === 'cancel') session.current = undefined;
  }

  function release(): void {
    const isTap = status === 'connecting' || performance.now() - heldSince.current < tapMs;
    if (isTap) showToast(t('dictation.pressToTalk'), 'info');
    letGo(isTap ? 'cancel' : 'stop');
  }

  function tryToBegin(holder: typeof heldBy.current): boolean {
    if (!available || disabled || status !== 'idle') return false;
    heldBy.current = holder;
    heldSince.current = performance.now();
    session.current = undefined;
    void begin();
    return true;
  }

  const pointerHandlers = {
    onPointerDown(event: PointerEvent<HTMLButtonElement>) {
      if (event.button !== 0 || !tryToBegin(event.pointerId)) return;
      event.currentTarget.setPointerCapture(event.pointerId);
    },
    onPointerMove(event: PointerEvent<HTMLButtonElement>) {
      // Once released, moving off changes nothing any more.
      if (heldBy.current !== event.pointerId || (status !== 'connecting' && status !== 'recording')) return;
      const { left, right, top, bottom } = event.currentTarget.getBoundingClientRect();
      const { clientX: x, clientY: y } = event;
      if (x < left || x > right || y < top || y > bottom) letGo('cancel');
    },
    onPointerUp(event: PointerEvent) {
      if (heldBy.current === event.pointerId) release();
    },
    onPointerCancel(event: PointerEvent) {
      if (heldBy.current === event.pointerId) letGo('cancel');
    },
    // Released over another program, perhaps.
    onLostPointerCapture(event: PointerEvent) {
      if (heldBy.current === event.pointerId) letGo('stop');
    },
  };
  const isHoldKey = ({ key }: KeyboardEvent) => key === ' ' || key === 'Enter';
  const keyHandlers = {
    onKeyDown(event: KeyboardEvent) {
      if (!isHoldKey(event)) return;
      event.preventDefault();
      if (!event.repeat) tryToBegin('key');
    },
    onKeyUp(event: KeyboardEvent) {
      if (!isHoldKey(event) || heldBy.current !== 'key') return;
      event.preventDefault();
      release();
    },
    // The key may be released over another window.
    onBlur() {
      if (typeof heldBy.current === 'string') letGo('stop');
    },
  };

  /** Screen readers press without holding: once to begin, and once to finish. */
  function pressWithoutHolding({ detail: presses, currentTarget }: MouseEvent<HTMLButtonElement>): void {
    const isByPointer = presses > 0;
    if (isByPointer) return;
    if (heldBy.current === 'screen reader') letGo('stop');
    else if (tryToBegin('screen reader')) currentTarget.focus();
  }

  function revert({ baseline, result }: RevertOffer, typed: string): void {
    setOffer(undefined);
    onChange(joinDictationText(baseline, result.raw_text) + typed);
    const { session_id, metrics, refined_text, raw_text } = result;
    const feedback = {
      session_id,
      scene,
      reverted_to_raw: true,
      edit_distance: dictationEditDistance(refined_text, raw_text),
      metrics,
    };
    api.submitDictationFeedback(feedback).catch(() => undefined);
  }

  if (!available) return null;
  const typed = offer && typedBehind(value, offer);
  const label =
    status === 'recording'
      ? t('dictation.releaseToFinish')
      : t(status === 'processing' ? 'dictation.processing' : 'dictation.pressToTalk');
  return (
    <span className="pv-dictation">
      <button
        type="button"
        className={`pv-dictation__button is-${status}`}
        aria-label={label}
        aria-pressed={status !== 'idle'}
        title={label}
        disabled={disabled}
        // Really switched off, it would lose the keyboard's focus.
        aria-disabled={status === 'processing'}
        onContextMenu={(event) => event.preventDefault()}
        onClick={pressWithoutHolding}
        {...pointerHandlers}
        {...keyHandlers}
      >
        {status === 'recording' ? <span className="pv-stop-glyph" /> : <Mic size={17} aria-hidden="true" />}
      </button>
      {/* Behind it, so that the button stays where the finger found it. */}
      {offer && typed !== undefined && (
        <button
          type="button"
          className="pv-icon-action"
          aria-label={t('dictation.revertToRaw')}
          title={t('dictation.revertToRaw')}
          onClick={() => revert(offer, typed)}
        >
          <RotateCcw size={16} aria-hidden="true" />
        </button>
      )}
    </span>
  );
}
