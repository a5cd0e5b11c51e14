// The short film that opens the landing page, and the app in its native shell.
import { useEffect, useEffectEvent, useRef, useState, type CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { BrandMark } from '../../../core/ui/BrandMark';
import { fitCanvas, runWhileVisible } from '../../../core/ui/canvasLoop';
import { prefersReducedMotion } from '../../../core/ui/reducedMotion';
import { ambientSignal } from '../ambientSignal';
import { readPromoPalette } from '../promoPalette';
import { drawGate } from './drawGate';
import { gateLength, gatePulses, gateSceneAt } from './gateScene';
import { introPending, markIntroFinished } from './introLatch';
import './introGate.css';

const name = 'Parlevo';
/** For whoever scrolls on or presses Escape. */
const hurry = 7;
/** In a window that shows no frames the film would never end. */
const longestMs = 8000;

interface IntroGateProps {
  onFinished?: () => void;
  /** Plays at every start, and lets nothing on the page wait for it. */
  standalone?: boolean;
}

export function IntroGate({ onFinished, standalone = false }: IntroGateProps) {
  const [playing, setPlaying] = useState(() => (standalone ? !prefersReducedMotion() : introPending()));
  const finish = useEffectEvent(() => {
    if (!standalone) markIntroFinished();
    onFinished?.();
  });
  useEffect(() => {
    if (!playing) finish();
  }, [playing]);

  return playing && <Film onEnd={() => setPlaying(false)} />;
}

function Film({ onEnd }: { onEnd: () => void }) {
  const { t } = useTranslation();
  const gate = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  const end = useEffectEvent(onEnd);

  useEffect(() => {
    scrollTo({ top: 0, behavior: 'instant' });
    const stopFilm = playFilm(gate.current!, canvas.current!, end);
    const giveUp = setTimeout(end, longestMs);
    return () => {
      stopFilm();
      clearTimeout(giveUp);
    };
  }, []);

  return (
    <div ref={gate} className="pv-gate">
      <div className="pv-gate__core" aria-hidden="true" />
      <canvas ref={canvas} className="pv-gate__cube" aria-hidden="true" />
      <div className="pv-gate__word" aria-hidden="true">
        {Array.from(name, (letter, index) => {
          const isMark = index === name.length - 1;
          return (
            <span
              key={index}
              className={isMark ? 'pv-gate__char pv-brand-o' : 'pv-gate__char pv-gate__char--drawn'}
              style={{ '--pv-gate-char': index } as CSSProperties}
            >
              {isMark ? <BrandMark /> : letter}
            </span>
          );
        })}
      </div>
      <button type="button" className="pv-gate__skip" onClick={onEnd}>
        {t('info.introSkip')}
      </button>
    </div>
  );
}

/** One clock moves the canvas and the stylesheet's animations, so that they stay together on a slow machine too. */
function playFilm(gate: HTMLElement, canvas: HTMLCanvasElement, onEnd: () => void): () => void {
  const context = canvas.getContext('2d')!;
  const palette = readPromoPalette();
  const animations = gate.getAnimations({ subtree: true });
  const pulses = [...gatePulses];
  const listening = new AbortController();
  let time = 0;
  let speed = 1;

  const hurryUp = () => (speed = hurry);
  const options = { signal: listening.signal, passive: true };
  addEventListener('wheel', hurryUp, options);
  addEventListener('touchmove', hurryUp, options);
  addEventListener('keydown', ({ key }) => key === 'Escape' && hurryUp(), options);

  const stopFrames = runWhileVisible(gate, ({ elapsed }) => {
    // Before anything moves: asked later, the browser would have to lay out the page for the answer.
    const { width, height, ratio } = fitCanvas(canvas);
    time += (speed * elapsed) / 1000;
    for (const animation of animations) animation.currentTime = 1000 * time;
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    drawGate(context, { width, height }, gateSceneAt(time), palette);
    while (pulses[0] && pulses[0].at <= time) ambientSignal.pulse(pulses.shift()!.strength);
    if (time >= gateLength) onEnd();
  });
  return () => {
    listening.abort();
    stopFrames();
    // The page lights up as it appears, when the film was cut short too.
    for (const { strength } of pulses) ambientSignal.pulse(strength);
  };
}
