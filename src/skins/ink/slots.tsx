// Ink washes on rice paper, each signed with a red seal.
import { useId, type ReactNode } from 'react';
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import type { SkinSlotProps, SkinSlotSet } from '../../core/ui/SkinSlot';
import { colour, Drawing, roundPen } from '../kit/Drawing';
import { momentIcon } from '../kit/momentIcon';
import { closedPolylinePath, RadarPath } from '../kit/RadarPath';
import { ProgressStroke, Rail } from '../kit/Rail';
import { DayStatus } from '../kit/StatusDisplay';
import { SummaryIconBox } from '../kit/SummaryIconBox';
import { InkFilters } from './InkFilters';
import { microphone, momentSigns, navSigns, summarySigns } from './signs';

const ink = colour('ik-mark');
const paleInk = colour('ik-mark', 0.42);
const cinnabar = colour('ik-cinnabar');
const sealFace = colour('ik-seal-face');
const paper = { fill: colour('pv-panel'), stroke: colour('pv-line', 0.55), filter: 'url(#ik-deckle)' };

const nib = 'url(#ik-nib)';
const diffuse = 'url(#ik-diffuse)';
const chipped = 'url(#ik-seal)';

function Hud() {
  return <DayStatus className="pv-ik-hud" signs={{ light: '昼', dark: '夜' }} month="long" />;
}

/** The character for a mountain, which also looks like the levels of a voice. */
function InkSeal({ size = 28, wet = false }: { size?: number; wet?: boolean }) {
  return (
    <Drawing grid={32} size={size}>
      {wet && <circle cx="16" cy="16" r="15.8" fill={cinnabar} fillOpacity="0.3" filter={diffuse} />}
      <circle cx="16" cy="16" r="15" fill={cinnabar} filter={chipped} />
      <path d="M16 7.6v14.6M8.8 12.8v9.6h14.4v-9.6" {...roundPen(2.9, sealFace)} />
    </Drawing>
  );
}

/** The same on the square seal of a picture. */
function CornerSeal({ x, y, size, opacity }: { x: number; y: number; size: number; opacity?: number }) {
  return (
    <g transform={`translate(${x} ${y}) scale(${size / 16})`} opacity={opacity}>
      <rect width="16" height="16" rx="1.6" fill={cinnabar} filter={chipped} />
      <path d="M8 3.6v8.2M4 6.6v5.2h8V6.6" {...roundPen(1.7, sealFace)} />
    </g>
  );
}

function RecordFace({ state }: SkinSlotProps['record.button']) {
  return (
    <span className="pv-ic">
      <Drawing grid={24} size={26} fill="currentColor">
        {state === 'recording' ? (
          <rect x="6" y="6" width="12" height="12" rx="1" />
        ) : (
          <>
            {microphone}
            {state === 'starting' && <circle cx="17.5" cy="3.5" r="2.1" opacity="0.55" />}
          </>
        )}
      </Drawing>
    </span>
  );
}

function Inkstone({ state }: SkinSlotProps['record.idle.companion']) {
  return (
    <span className={`pv-figure ik-figure ik-inkstone ${state === 'starting' ? 'is-grinding' : ''}`}>
      <Drawing grid={120}>
        <ellipse cx="64" cy="91" rx="54" ry="12" fill={colour('ik-mark', 0.14)} filter="url(#ik-deckle)" />
        {/* The stone's side, its top, and the hollow in it. */}
        <path
          d="M9 62c0-15 23-25 51-25s51 10 51 25v13c0 14-23 24-51 24S9 89 9 75Z"
          fill={colour('ik-mark', 0.78)}
        />
        <ellipse cx="60" cy="62" rx="51" ry="25" fill={colour('pv-panel')} />
        <ellipse cx="60" cy="62" rx="51" ry="25" fill={colour('ik-mark', 0.55)} />
        <ellipse cx="60" cy="62" rx="41" ry="18.5" fill={colour('ik-mark', 0.3)} />
        <path d="M21 56c6-8 20-13 36-13.6" {...roundPen(1.4, colour('ik-seal-face', 0.4))} />
        <g filter={diffuse}>
          {/* Drawn round and seen from the side: a flat ellipse that turned would stand up. */}
          <g transform="translate(60 62) scale(1 0.433)">
            <g className="ik-inkstone__pool">
              <circle r="30" fill={ink} />
              <path
                d="M-21 3C-19-13-5-21 8-18M21-3C19 13 5 21-8 18"
                {...roundPen(2.6, colour('ik-seal-face', 0.3))}
              />
            </g>
          </g>
        </g>
        <g transform="rotate(-24 66 60)">
          <path d="M59 8h14v43l-7 10-7-10Z" fill={colour('pv-panel')} />
          <path d="M59 8h14v43l-7 10-7-10Z" fill={colour('ik-mark', 0.72)} />
          <path d="M59 4.5c4.5-1.3 9.5-1.3 14 0V17H59Z" fill={cinnabar} />
          <path d="M66 24v5M63.5 34h5M66 34v6M63.5 45h5" {...roundPen(1.5, colour('ik-seal-face', 0.62))} />
        </g>
      </Drawing>
    </span>
  );
}

function Bloom({ size = 96 }: SkinSlotProps['record.processing']) {
  return (
    <span className="pv-figure ik-figure ik-bloom">
      <Drawing grid={96} size={size} fill={ink}>
        <circle className="ik-bloom__halo" cx="48" cy="48" r="30" opacity="0.16" filter={diffuse} />
        <circle className="ik-bloom__core" cx="48" cy="48" r="15" filter={diffuse} />
      </Drawing>
    </span>
  );
}

function HangingScroll({ size = 140 }: SkinSlotProps['auth.companion']) {
  const id = useId();
  /** Wet at the top, gone in the mist below. */
  const wash = (name: string, density: number) => (
    <linearGradient id={id + name} x2="0" y2="1">
      <stop stopColor={ink} stopOpacity={density} />
      <stop offset="0.5" stopColor={ink} stopOpacity={density * 0.55} />
      <stop offset="1" stopColor={ink} stopOpacity="0" />
    </linearGradient>
  );
  const rod = (y: number) => (
    <g fill={ink} opacity="0.62">
      <rect x="10" y={y} width="124" height="6" rx="2" />
      <rect x="4" y={y - 1.5} width="9" height="9" rx="2.5" />
      <rect x="131" y={y - 1.5} width="9" height="9" rx="2.5" />
    </g>
  );
  return (
    <Drawing grid={[144, 180]} size={size}>
      <defs>
        {wash('near', 0.68)}
        {wash('far', 0.34)}
      </defs>
      <path d="M72 1 46 13M72 1l26 12" {...roundPen(1.2, paleInk)} />
      <path d="M18 15h108v150H18Z" {...paper} />
      <path d="M25 24h94v132H25Z" stroke={colour('pv-line', 0.8)} />
      <g filter={nib}>
        <path
          d="M48 106c6-8 9-15 15-21 4-4 6-13 11-19 3-4 4-12 9-15 5 3 6 10 10 14 4 5 5 12 10 17 5 4 8 12 16 17v12H48Z"
          fill={`url(#${id}far)`}
        />
        <path
          d="M25 97c4-5 6-12 9-16 3-5 3-13 7-18 2-3 2-8 6-10 5 2 4 8 7 12 3 5 4 13 8 18 4 6 8 16 17 23 3 3 6 6 10 8H25Z"
          fill={`url(#${id}near)`}
        />
        <path
          d="M46 60c-2 9-3 17-8 26M50 64c1 9 3 16 7 23M42 71c-1 6-3 11-6 16M82 58c-1 8-2 14-6 21M88 64c1 7 4 13 8 18"
          {...roundPen(1.1, colour('ik-mark', 0.3))}
        />
      </g>
      <path d="M30 121c22-1.5 52-1.5 84 0M44 138c9-.8 19-.8 29 0" {...roundPen(0.9, paleInk)} />
      <g fill={colour('ik-mark', 0.6)}>
        <path d="M62 127c10 3.5 24 3.5 36-1-3 5-9 7-18 7s-15-2-18-6Z" />
        <path d="M74 127.5c0-5 3-7.5 7-7.5s7 2.5 7 7Z" />
        <path d="M67.5 127.5l-.8-7c.8-1.6 2.6-1.6 3.4 0l.6 7ZM64.5 120.8l4-3.6 4 3.6Z" />
      </g>
      <path
        d="M92 37c-2-2-4-2.4-6-1.6 3 .4 4.6 1.6 6 3.4 1-2.2 2.6-3.4 5.4-4-2.2-.6-4 .2-5.4 2.2ZM104 44c-1.5-1.5-3-1.8-4.5-1.2 2.2.3 3.4 1.2 4.5 2.6.8-1.7 2-2.6 4-3-1.6-.4-3 .2-4 1.6Z"
        fill={paleInk}
      />
      <CornerSeal x={101} y={139} size={12} />
      {rod(10)}
      {rod(163)}
    </Drawing>
  );
}

/** A torn sheet with one thing painted on it. */
function sketch(picture: ReactNode) {
  return function Sketch({ size = 108 }: SkinSlotProps['empty.generic']) {
    return (
      <span className="pv-figure ik-figure">
        <Drawing grid={104} size={size}>
          <path
            d="M21 12.5c20-1.2 42-1 62 0 1.2 26 1.2 53 0 79-20 1.2-42 1.2-62 0-1-26-1-53 0-79Z"
            {...paper}
          />
          <g {...roundPen(3, ink)} opacity="0.42" filter={nib}>
            {picture}
          </g>
          <CornerSeal x={66} y={74} size={11} opacity={0.5} />
        </Drawing>
      </span>
    );
  };
}

const writtenSheet = sketch(<path d="M34 32c12-1 24-.8 36 0M34 46c12-1 22-.8 34 .4M34 60c8-.8 15-.6 22 0" />);

const radarLook = {
  outerRing: { fill: colour('pv-panel'), stroke: ink, strokeWidth: 1.3, strokeOpacity: 0.5, filter: nib },
  innerRing: { fill: 'none', stroke: ink, strokeWidth: 0.9, strokeOpacity: 0.26, filter: nib },
  data: { fill: 'none', stroke: cinnabar, strokeWidth: 1.6, strokeOpacity: 0.82, filter: nib },
} as const;

const brushLine = 'M2 9c20-1.4 43 1.1 65 .3s42-1.5 63-.2 43 1.2 64 0 43-.9 64-.1';

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': InkFilters,
  'chrome.hud': Hud,
  'nav.icon': ({ item, active, variant }) => (
    <span className={`pv-figure ik-nav-glyph ${active ? 'is-active' : ''}`}>
      <Drawing grid={24} size={variant === 'mobile' ? 19 : 20} fill="currentColor">
        {navSigns[item]}
      </Drawing>
    </span>
  ),
  'record.button': RecordFace,
  'record.idle.companion': Inkstone,
  'record.processing': Bloom,
  'icon.mic': ({ size = 24 }) => (
    <Drawing grid={24} size={size} fill="currentColor">
      {microphone}
    </Drawing>
  ),
  'icon.momentType': momentIcon(momentSigns, { fill: 'currentColor' }),
  'player.toggle': PlaybackGlyph,
  'player.rail': ({ progress }) => (
    <Rail progress={progress}>
      {(played) => (
        <>
          <path d={brushLine} stroke={ink} strokeOpacity="0.24" strokeWidth="2.4" />
          <g filter={nib}>
            {/* A filter sees as far as the shapes reach that it is on, and a line has no height: this gives it one. */}
            <path d="M0 0v18" stroke="none" />
            <ProgressStroke d={brushLine} played={played} stroke={ink} strokeWidth="3.4" />
          </g>
          <path d={`M${2 + 256 * played} 7.6v3.2`} stroke={cinnabar} strokeWidth="7" />
        </>
      )}
    </Rail>
  ),
  'summary.icon': (section) => <SummaryIconBox {...section} signs={summarySigns} pen={roundPen(2.1)} />,
  'profile.radar.path': (path) => (
    <>
      {path.kind === 'data' && (
        <path d={closedPolylinePath(path.points)} fill={ink} fillOpacity="0.16" filter={diffuse} />
      )}
      <RadarPath {...path} look={radarLook} />
    </>
  ),
  'profile.radar.marker': ({ x, y, selected }) => (
    <circle
      cx={x}
      cy={y}
      r={selected ? 4.2 : 2.6}
      fill={selected ? cinnabar : colour('ik-mark', 0.45)}
      filter={chipped}
    />
  ),
  'chat.assistant.avatar': ({ size = 28, speaking = false }) => (
    <span className={`pv-figure ik-figure ${speaking ? 'ik-seal-speaking' : ''}`}>
      <InkSeal size={size} wet={speaking} />
    </span>
  ),
  'auth.companion': HangingScroll,
  'empty.generic': writtenSheet,
  'empty.timeline': sketch(
    <>
      <path d="M35 24c.8 20 .6 38 0 56" strokeWidth="2" />
      <path d="M35 36h.01M35 60h.01" strokeWidth="8" />
      <path d="M46 34c9-.8 16-.6 24 0M46 46c7-.8 12-.6 18 0M46 60c8-.8 14-.6 21 0" />
    </>,
  ),
  'empty.chat': sketch(
    <>
      <path d="M33 30c12-1.5 26-1.5 38 0 1.5 9 1.5 18 0 26-7 1-13 1.4-20 1.4L41 68c-.8-3.5-1-7-.8-10.5L33 56.5c-1.5-9-1.5-18 0-26.5Z" />
      <path d="M42 43c7-.8 13-.8 20 0" />
    </>,
  ),
  'empty.profile': sketch(
    <>
      <path d="M32 24c13-1 27-1 40 0 .8 16 .8 33 0 48-13 1-27 1-40 0-.8-15-.8-32 0-48Z" strokeWidth="2" />
      <circle cx="52" cy="42" r="7.5" />
      <path d="M39 64c1.5-8 6-11 13-11s11.5 3 13 11" />
    </>,
  ),
  'brand.mark': ({ size = 32 }) => <InkSeal size={size} />,
};
