// What gives the sign-in page its character. It comes after the form, in a piece of code of its own.
import { useEffect, useRef, type RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { startMemoryRiver, type MemoryRiver } from './memoryRiver';
import { MinuteRail } from './MinuteRail';
import './decoration.css';

export interface DecorationProps {
  /**
   * A different form element ends the running river and starts a new one, since the effect below
   * depends on it.
   */
  form: HTMLFormElement;
  /** Set for as long as the river runs. */
  riverRef: RefObject<MemoryRiver | null>;
}

export function Decoration({ form, riverRef }: DecorationProps) {
  const { t } = useTranslation();
  const canvas = useRef<HTMLCanvasElement>(null);
  const whisper = useRef<HTMLDivElement>(null);
  const beacon = useRef<HTMLButtonElement>(null);

  // The canvas, whisper and beacon are mounted before an effect runs, which is what lets their
  // refs be read with `!`. Both dependencies keep their identity across ordinary renders if the
  // parent passes the same form and ref, so a render alone does not restart the river.
  useEffect(() => {
    const running = startMemoryRiver({
      canvas: canvas.current!,
      whisper: whisper.current!,
      beacon: beacon.current!,
      form,
    });
    riverRef.current = running;
    return () => {
      // Cleared before stopping, so that no handler here can reach a river that has been stopped.
      riverRef.current = null;
      running.stop();
    };
  }, [form, riverRef]);

  // Pointer, focus and click share this handler, so one visit may call it more than once. With no
  // river running, the optional call does nothing.
  const revealFeatured = () => riverRef.current?.revealFeatured();
  return (
    <>
      <canvas ref={canvas} className="pv-memory-river" aria-hidden="true" />
      <button
        ref={beacon}
        type="button"
        className="pv-memory-beacon"
        aria-label={t('login.memoryBeacon')}
        onPointerEnter={revealFeatured}
        onFocus={revealFeatured}
        onClick={revealFeatured}
      />
      <div ref={whisper} className="pv-whisper" aria-hidden="true">
        <p />
        <p lang="en" />
        <code />
      </div>
      <MinuteRail onSelectMinute={(minute) => riverRef.current?.revealAtMinute(minute)} />
    </>
  );
}
