// A meeting and its notes as they grow: each note shows the line that it was made from.
import { FileText, Waypoints } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState, type RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { prefersReducedMotion } from '../../../core/ui/reducedMotion';
import { playScript } from '../timeline';
import { attachTree } from '../../../minutes/tree/attachTree';
import { ambientSignal } from '../ambientSignal';
import { LiveTimer } from './LiveTimer';
import './summaryDemo.css';

/**
 * Notes refer to these by index, so a change of order here must be followed in `source`.
 */
const lines = [
  { speaker: 'speakerA', text: 'line1' },
  { speaker: 'speakerB', text: 'line2' },
  { speaker: 'speakerA', text: 'line3' },
] as const;

/** `source` is the line that each was made from. */
const notes = [
  { kind: 'decision', text: 'decisionText', detail: undefined, source: 0 },
  { kind: 'action', text: 'actionText', detail: 'actionOwner', source: 1 },
  { kind: 'risk', text: 'riskText', detail: 'sourceLink', source: 1 },
] as const;

/** What there is to see, and from which second on. */
interface Stage {
  /**
   * Seconds from the start of the script; the counts below are totals so far, not additions, and
   * each cuts a list from its front.
   */
  at: number;
  lines: number;
  /** Notes come with their heading first. */
  headings: number;
  notes: number;
}

/**
 * A line comes first, then the heading, then the note made from it. A note may only appear once
 * its source line is there: the third note has source 1, so it needs at least two lines, or
 * SourceLink finds no element to measure and throws.
 */
const stages: readonly Stage[] = [
  { at: 0, lines: 0, headings: 0, notes: 0 },
  { at: 0.55, lines: 1, headings: 0, notes: 0 },
  { at: 1.35, lines: 1, headings: 1, notes: 0 },
  { at: 1.95, lines: 1, headings: 1, notes: 1 },
  { at: 3.05, lines: 2, headings: 1, notes: 1 },
  { at: 3.85, lines: 2, headings: 2, notes: 1 },
  { at: 4.45, lines: 2, headings: 2, notes: 2 },
  { at: 5.55, lines: 3, headings: 2, notes: 2 },
  { at: 6.35, lines: 3, headings: 3, notes: 2 },
  { at: 6.95, lines: 3, headings: 3, notes: 3 },
];
/**
 * The last stage has to hold everything, because it serves as the still picture and as the copy
 * that sets the size.
 */
const whole = stages.at(-1)!;
/**
 * The last note comes at 6.95, so the full picture stands for 4.25 seconds before it leaves, and
 * 1.3 seconds remain until the script's end at 12.5.
 */
const leavesAt = 11.2;
const lengthSeconds = 12.5;
const notePulse = 0.45;

/**
 * Plays the stages by putting one at a time into state; the visible Meeting is cut to that stage,
 * and SourceLink is there only while `linked` names a note. Its key is the note's index, so each
 * note gets a freshly mounted link.
 */
export function SummaryDemo() {
  const panel = useRef<HTMLDivElement>(null);
  // Starts with everything shown, which is what remains when reduced motion keeps the script from
  // starting.
  const [stage, setStage] = useState(whole);
  const [isLeaving, setLeaving] = useState(false);
  /** The note that was just made. */
  const [linked, setLinked] = useState<number>();
  const { t } = useTranslation();

  useEffect(() => {
    if (prefersReducedMotion()) return;
    // Also undoes the leaving state, so the cue at 0 can follow the leaving cue. For that first
    // cue `stages[-1]` gives undefined, and the previous count falls back to 0.
    const show = (next: Stage, previous: Stage | undefined) => {
      const hasNewNote = next.notes > (previous?.notes ?? 0);
      setLeaving(false);
      setStage(next);
      // Counts become indices here: going from 1 to 2 notes links note 1. A stage without a new
      // note takes the link away, so the first link lasts from 1.95 to 3.05.
      setLinked(hasNewNote ? next.notes - 1 : undefined);
      if (hasNewNote) ambientSignal.pulse(notePulse);
    };
    return playScript(panel.current!, {
      length: lengthSeconds,
      cues: [
        ...stages.map((next, index) => ({ at: next.at, run: () => show(next, stages[index - 1]) })),
        {
          at: leavesAt,
          // The link sits outside the element that gets `is-leaving`, so it has to be removed
          // separately.
          run: () => {
            setLinked(undefined);
            setLeaving(true);
          },
        },
      ],
    });
  }, []);

  return (
    <div ref={panel} className="pv-promo-demo">
      <div className="pv-promo-demo__bar">
        <span className="pv-promo-live">{t('info.mock.liveLabel')}</span>
        <LiveTimer />
      </div>
      <div className="pv-promo-demo__stages">
        {/* The whole of it, unseen: it keeps the room, and is what a screen reader reads. */}
        <Meeting stage={whole} />
        <div className={isLeaving ? 'is-leaving' : ''} aria-hidden="true">
          <Meeting stage={stage} hasTree />
        </div>
      </div>
      {linked !== undefined && <SourceLink key={linked} panel={panel} note={linked} />}
    </div>
  );
}

/**
 * Rendered twice at once, so its data attributes occur twice within the panel. Only the visible
 * copy asks for the tree. A heading may stand without its note, since the two are counted
 * separately.
 */
function Meeting({ stage, hasTree = false }: { stage: Stage; hasTree?: boolean }) {
  const { t } = useTranslation();
  return (
    <div className="pv-promo-demo__meeting">
      <div>
        <p className="pv-promo-demo__label">{t('info.mock.transcriptCol')}</p>
        {lines.slice(0, stage.lines).map(({ speaker, text }, index) => (
          <p key={text} className={`pv-promo-demo__line is-${speaker}`} data-line={index}>
            <span>{t(`info.mock.${speaker}`)}</span>
            {t(`info.mock.${text}`)}
          </p>
        ))}
        <p className="pv-promo-demo__partial">{t('info.mock.partial')}</p>
      </div>
      <div>
        <p className="pv-promo-demo__label">{t('info.mock.summaryCol')}</p>
        <div
          ref={hasTree ? attachTree : undefined}
          className="pv-promo-outline"
          data-pv-tree="flow"
          data-pv-tree-key="promo-ch1"
        >
          <p className="pv-promo-outline__root" data-pv-tree="root">
            <span data-pv-tree="anchor">
              <FileText size={15} aria-hidden="true" />
            </span>
            {t('info.mock.summaryTitle')}
          </p>
          <div data-pv-tree="branches">
            {notes.slice(0, stage.headings).map(({ kind, text, detail }, index) => (
              <div key={kind} className="pv-promo-outline__section" data-pv-tree="section">
                <p className="pv-promo-outline__heading" data-pv-tree="heading">
                  <span data-pv-tree="anchor">
                    <Waypoints size={14} aria-hidden="true" />
                  </span>
                  {t(`info.mock.${kind}`)}
                </p>
                <div data-pv-tree="content">
                  {index < stage.notes && (
                    <div className="pv-promo-outline__row" data-pv-tree="row">
                      <p
                        className={`pv-promo-outline__note ${index === stage.notes - 1 ? 'is-newest' : ''}`}
                        data-note={index}
                      >
                        {t(`info.mock.${text}`)}
                        {detail && <span>{t(`info.mock.${detail}`)}</span>}
                      </p>
                    </div>
                  )}
                </div>
              </div>
            ))}
          </div>
        </div>
      </div>
    </div>
  );
}

/** From the words to the note that was just made of them. */
function SourceLink({ panel, note }: { panel: RefObject<HTMLDivElement | null>; note: number }) {
  const line = useRef<SVGPathElement>(null);

  // Measures after the new note is in the DOM and before the browser paints, so the path is never
  // seen empty. It is measured once per note; a later change of layout does not move it.
  useLayoutEffect(() => {
    // The full copy has the same data attributes and comes first in the panel; `[aria-hidden]`
    // limits the search to the visible one.
    const boxOf = (name: string) =>
      panel.current!.querySelector(`[aria-hidden] [${name}]`)!.getBoundingClientRect();
    // Boxes are relative to the viewport; taking off the panel's corner makes them coordinates
    // within the panel.
    const { left, top } = panel.current!.getBoundingClientRect();
    const from = boxOf(`data-line="${notes[note]!.source}"`);
    const to = boxOf(`data-note="${note}"`);
    // One column below the other: down the panel's side, since every other way leads through words.
    const isBelow = to.left < from.right;
    const start = { x: from.right - left, y: from.top - top + from.height / 2 };
    const end = { x: (isBelow ? to.right : to.left) - left, y: to.top - top + 19 };
    // Ends that are 100 apart bend by 55; up to about 58 apart, the minimum of 32 keeps the curve
    // from going flat.
    const bend = Math.max(32, 0.55 * Math.abs(end.x - start.x));
    const side = Math.max(start.x, end.x) + 20;
    // With columns stacked, both control points lie 20 beyond the farther right edge, so the curve
    // bows out to the right and comes back. Side by side, they pull towards each other and make an
    // S.
    const [bendStart, bendEnd] = isBelow ? [side, side] : [start.x + bend, end.x - bend];
    line.current!.setAttribute(
      'd',
      `M${start.x} ${start.y}C${bendStart} ${start.y} ${bendEnd} ${end.y} ${end.x} ${end.y}`,
    );
  }, [panel, note]);

  return (
    <svg className="pv-promo-demo__link" aria-hidden="true">
      <path ref={line} />
    </svg>
  );
}
