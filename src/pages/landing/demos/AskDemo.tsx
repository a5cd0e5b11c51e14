// A question to a past meeting: beside it, what Parlevo remembers lights up on the way to the answer.
import { useEffect, useRef, useState, type CSSProperties, type RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { fitCanvas, followShare } from '../../../core/ui/canvasLoop';
import { watchDesignTokens } from '../../../core/ui/designTokens';
import { useReducedMotion } from '../../../core/ui/reducedMotion';
import { playScript } from '../timeline';
import { ambientSignal } from '../ambientSignal';
import { isPromoDark } from '../promoPalette';
import {
  askLength,
  askTimes,
  citationTime,
  graphNodes,
  graphSceneAt,
  hops,
  hopTime,
  typingSeconds,
  type NodeId,
} from './askScript';
import { drawGraph, type GraphLook } from './drawGraph';
import './askDemo.css';

/** How far the graph follows the pointer, in pixels, and how much of that way is left after a second. */
const reach = { x: 14, y: 10 };
const lag = 0.02;
/** The chat may be so much ahead of the graph before anybody notices, in milliseconds. */
const unnoticed = 250;

export function AskDemo() {
  const { t } = useTranslation();
  const stage = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  const answer = t('info.mock.answer');
  const labels = Object.fromEntries(
    graphNodes.map(({ id, label }) => [id, t(`info.mock.${label}`)]),
  ) as Record<NodeId, string>;
  const round = useAskScript(stage, canvas, answer.length, labels);

  return (
    <div ref={stage} className="pv-ask">
      <div className="pv-ask__graph">
        <canvas ref={canvas} aria-hidden="true" />
      </div>
      {/* Anew with each round: what enters is a matter of the stylesheet, at the script's times. */}
      <div key={round ?? 'still'} className={`pv-ask__chat ${round === undefined ? '' : 'is-playing'}`}>
        <p className="pv-ask__title">{t('info.mock.askTitle')}</p>
        <p className="pv-ask__question" style={at(askTimes.question)}>
          {t('info.mock.ask')}
        </p>
        <ol className="pv-ask__trace">
          {hops.map((id, index) => (
            <li key={id} style={at(hopTime(index))}>
              {labels[id]}
            </li>
          ))}
        </ol>
        <div className="pv-ask__answer" style={at(askTimes.answer)}>
          <p>
            <span className="pv-sr-only">{answer}</span>
            <span aria-hidden="true">
              {Array.from(answer, (letter, index) => (
                <span
                  key={index}
                  style={at(askTimes.typing + (typingSeconds(answer.length) * index) / answer.length)}
                >
                  {letter}
                </span>
              ))}
            </span>
          </p>
          <p className="pv-ask__source" style={at(citationTime(answer.length))}>
            {t('info.mock.source1')} · {t('info.mock.source2')}
          </p>
        </div>
      </div>
    </div>
  );
}

function at(seconds: number): CSSProperties {
  return { '--pv-ask-at': `${seconds.toFixed(3)}s` } as CSSProperties;
}

/** Draws the graph, and counts the rounds; without motion there are none, and everything has been found. */
function useAskScript(
  stage: RefObject<HTMLElement | null>,
  canvas: RefObject<HTMLCanvasElement | null>,
  letters: number,
  labels: Record<NodeId, string>,
): number | undefined {
  const still = useReducedMotion();
  const [round, setRound] = useState<number>();
  // The texts as one value: the object is a new one with each drawing of the page.
  const texts = JSON.stringify(labels);

  useEffect(() => {
    const element = canvas.current!;
    const context = element.getContext('2d');
    if (!context) return;
    const length = askLength(letters);
    const labels = JSON.parse(texts) as Record<NodeId, string>;
    const shift = { x: 0, y: 0 };
    let look: GraphLook | undefined;

    const draw = (seconds: number, time?: number) => {
      const { width, height, ratio, changed } = fitCanvas(element);
      if (changed || !look) look = readLook(element);
      context.setTransform(ratio, 0, 0, ratio, 0, 0);
      const pulse = time === undefined ? 0 : ambientSignal.pulseAt(time);
      drawGraph(context, graphSceneAt(seconds, length), { width, height, shift, look, labels, pulse, time });
    };

    if (still) {
      const drawStill = () => {
        // Leaving the page takes the canvas away before this effect ends, and with it its colours.
        if (!element.isConnected) return;
        look = undefined;
        draw(length - 1);
      };
      const size = new ResizeObserver(drawStill);
      size.observe(element);
      const stopTokens = watchDesignTokens(drawStill);
      return () => {
        size.disconnect();
        stopTokens();
      };
    }

    const stopTokens = watchDesignTokens(() => (look = undefined));
    let last = performance.now();
    let roundStart = last;
    const stopScript = playScript(stage.current!, {
      length,
      cues: [
        {
          at: 0,
          run() {
            roundStart = performance.now();
            setRound((count = 0) => count + 1);
          },
        },
        { at: askTimes.scan, run: () => ambientSignal.pulse(0.75) },
        ...hops.map((_, index) => ({ at: hopTime(index), run: () => ambientSignal.pulse(0.45) })),
        { at: citationTime(letters), run: () => ambientSignal.pulse(0.6) },
      ],
      onFrame(seconds) {
        const now = performance.now();
        const share = followShare(lag, Math.min(50, now - last));
        last = now;
        const { pointer } = ambientSignal;
        shift.x += ((pointer.x - 0.5) * reach.x - shift.x) * share;
        shift.y += ((pointer.y - 0.5) * reach.y - shift.y) * share;
        draw(seconds, now);
        // Out of view the script stands still, but the stylesheet's animations go on.
        if (now - roundStart - 1000 * seconds > unnoticed) {
          roundStart = now - 1000 * seconds;
          for (const animation of stage.current!.getAnimations({ subtree: true }))
            animation.currentTime = 1000 * seconds;
        }
      },
    });
    return () => {
      stopTokens();
      stopScript();
    };
  }, [stage, canvas, letters, texts, still]);

  return still ? undefined : round;
}

/** Inside the landing page the interface's colours have values of their own. */
function readLook(element: Element): GraphLook {
  const style = getComputedStyle(element);
  const read = (name: string) => style.getPropertyValue(name).trim();
  return {
    accent: read('--pv-accent'),
    warn: read('--pv-promo-kg-warn'),
    ink: read('--pv-ink'),
    spark: read(isPromoDark() ? '--pv-ink' : '--pv-promo-base'),
    muted: read('--pv-muted'),
    grid: read('--pv-line-strong'),
    dust: read('--pv-promo-dust'),
    base: read('--pv-promo-base'),
    font: style.fontFamily,
    answer: read('--pv-ask-answer') as GraphLook['answer'],
  };
}
