// Drawn with a ruler on a terminal: brackets for corners, one phosphor colour, and cyan where something is pointed at.
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import type { SkinSlotProps, SkinSlotSet } from '../../core/ui/SkinSlot';
import { colour, Drawing, sharpPen } from '../kit/Drawing';
import { momentIcon } from '../kit/momentIcon';
import { momentOutlines, outlines } from '../kit/outlines';
import { RadarPath } from '../kit/RadarPath';
import { Rail } from '../kit/Rail';
import { SummaryIconBox } from '../kit/SummaryIconBox';
import { HexRain } from './HexRain';
import { TerminalHud } from './TerminalHud';

const accent = colour('pv-accent');
const letters = colour('pv-accent-text');
const cyan = colour('cy-cyan');
const line = colour('pv-line-strong');
const muted = colour('pv-muted');
const faint = colour('pv-faint');
const page = colour('pv-bg');

const signs = outlines('sharp');
const fine = { strokeWidth: 1.4 };
const typed = { fontFamily: 'var(--pv-mono)' };

const microphone = (
  <>
    {/* The frame's stylesheet fills the capsule while a recording runs. */}
    <path className="pv-mic-capsule" d="M9 3h6v11H9Z" />
    <path d="M5 11v3l3 3.5h8l3-3.5v-3M12 18v3M8.5 21h7" />
  </>
);

const navSigns = {
  record: microphone,
  timeline: signs.list,
  chat: (
    <>
      {signs.speech}
      <path d="M8 10h4" />
    </>
  ),
  profile: <path d="M8.5 3.5h7v7h-7ZM4 20.5v-3l3.5-3.5h9l3.5 3.5v3" />,
};

const momentSigns = {
  ...momentOutlines(signs),
  reflection: <path d="M12 3.5v17M6 8.5h12M8.5 15.5h7" />,
};

const summarySigns = {
  todo: <path d="M4 4h16v16H4ZM8 12.2l3 3 5-6.4" />,
  decisions: (
    <>
      <circle cx="12" cy="12" r="4.4" />
      <path d="M1.5 12h6M16.5 12h6" />
    </>
  ),
  meeting_overview: (
    <>
      <path d="M3.5 4.5h17v15h-17ZM3.5 9h17" />
      <path d="M7 12.5h8M7 15.8h5" {...fine} />
    </>
  ),
  questions: signs.question,
  knowledge_points: (
    <>
      <path d="M5 6v12c0 1.7 3 3 7 3s7-1.3 7-3V6" />
      <ellipse cx="12" cy="6" rx="7" ry="3" />
      <path d="M5 12c0 1.7 3 3 7 3s7-1.3 7-3" {...fine} />
    </>
  ),
  examples: <path d="m8.5 5.5-6 6.5 6 6.5M15.5 5.5l6 6.5-6 6.5" />,
  risks_issues: (
    <>
      <path d="M12 3.5 21.5 20h-19ZM12 9.5v4.7" />
      <path d="M12 17.2h.01" strokeLinecap="square" />
    </>
  ),
  conflicts: signs.cross,
  timeline: <path d="M3 5h11v3.5H3ZM7 10.2h12v3.5H7ZM11 15.5h10V19H11Z" />,
  quotes: <path d="M9.5 7H5v5h4.5V7Zm0 5v2.5L6.5 18M18.5 7H14v5h4.5V7Zm0 5v2.5l-3 3.5" />,
  speakers: <path d="M3 3.5h9.5v7H3ZM11.5 13.5H21v7h-9.5ZM7.7 10.5V17h3.8" />,
  full_content: (
    <>
      <path d="M4 4h16v16H4Z" />
      <path d="M7.5 8.5h9M7.5 12h9M7.5 15.5h6" strokeWidth="1.3" />
    </>
  ),
};

/** Two opposite corners of a rectangle, as a viewfinder marks them. */
function brackets(left: number, top: number, right: number, bottom: number, arm: number): string {
  return `M${left} ${top + arm}V${top}h${arm}M${right} ${bottom - arm}v${arm}h${-arm}`;
}

/** The lines of a picture tube, faint over a screen of this size. */
function ScanLines({ left, top, width, count }: { left: number; top: number; width: number; count: number }) {
  const lines = Array.from({ length: count }, (_, row) => `M${left} ${top + 4 * row}h${width}`);
  return <path d={lines.join('')} stroke={colour('pv-accent', 0.09)} />;
}

function RecordFace({ state }: SkinSlotProps['record.button']) {
  return (
    <span className={`pv-cy-reticle ${state === 'idle' ? '' : 'is-armed'}`}>
      <span className="pv-cy-reticle__scan" />
      <span className={`pv-cy-reticle__core ${state === 'recording' ? 'is-stop' : ''}`} />
    </span>
  );
}

/** Waits beside the record button; once it is pressed, the line below begins to hear something. */
function Prompt({ state }: SkinSlotProps['record.idle.companion']) {
  const isArmed = state === 'starting';
  return (
    <span className={`pv-figure cy-prompt cy-glow ${isArmed ? 'is-armed' : ''}`}>
      <Drawing grid={120}>
        <path d="M4 4h112v112H4Z" fill={page} stroke={line} strokeOpacity="0.5" />
        <ScanLines left={5} top={8} width={110} count={27} />
        <path d={brackets(4, 4, 116, 116, 14)} {...sharpPen(2, 'square')} stroke={accent} />
        <text
          x="14"
          y="42"
          {...typed}
          fill={letters}
          fontSize="12"
          textLength="92"
          lengthAdjust="spacingAndGlyphs"
        >
          rec@parlevo:~$
        </text>
        {isArmed && <path d="M28 52h52v16H28Z" fill={cyan} fillOpacity="0.35" />}
        <path
          d={isArmed ? 'M14 92h10l4-6 5 14 6-22 7 28 6-20 5 11 4-5h8l4-7 5 13 4-6h24' : 'M14 92h92'}
          {...sharpPen(1.2)}
          stroke={colour('pv-accent', isArmed ? 0.8 : 0.35)}
        />
      </Drawing>
      <i className="cy-prompt__caret" />
    </span>
  );
}

function Scanner({ size = 96 }: SkinSlotProps['record.processing']) {
  return (
    <span className="pv-figure">
      <Drawing grid={96} size={size} {...sharpPen(2, 'square')} stroke={accent}>
        <path d={`${brackets(8, 8, 88, 88, 16)}M72 8h16v16M24 88H8V72`} />
        <path d="M18 18h60v60H18Z" stroke={line} strokeWidth="1" strokeDasharray="4 3" strokeLinecap="butt" />
        <path className="cy-scanner__beam" d="M18 18h60" />
      </Drawing>
    </span>
  );
}

function SignInTerminal({ size = 140 }: SkinSlotProps['auth.companion']) {
  return (
    <span className="pv-figure cy-glow">
      <Drawing grid={140} size={size}>
        <path d="M5 9h130v96H5Z" fill={page} stroke={accent} strokeWidth="1.6" />
        <ScanLines left={6} top={28} width={128} count={19} />
        <path d="M5 9h130v15H5Z" fill={colour('pv-accent', 0.18)} />
        <path d="M12 14h5v5h-5Z" fill={accent} />
        <path d="M21 14h5v5h-5Z" fill={cyan} />
        <g {...typed} fontSize="8">
          <text x="14" y="43" fill={letters}>
            &gt; auth --handshake
          </text>
          <text x="14" y="58" fill={muted}>
            &gt; keyring ok
          </text>
          <text x="14" y="73" fill={faint}>
            &gt; awaiting operator_
          </text>
        </g>
        <path d="M14 90h112" stroke={colour('pv-accent', 0.35)} />
        <path d="M56 105h28v12H56ZM38 117h64v8H38Z" fill={colour('pv-line')} />
      </Drawing>
    </span>
  );
}

function CoreAvatar({ size = 28, speaking = false }: SkinSlotProps['chat.assistant.avatar']) {
  return (
    <span className={`pv-figure ${speaking ? 'cy-blink' : ''}`}>
      <Drawing grid={28} size={size}>
        <path d="M1 1h26v26H1Z" fill={page} stroke={accent} />
        <path d="M1 9V1h8" {...sharpPen(2.4)} stroke={accent} />
        <path d="M9 9h10v10H9Z" fill={speaking ? accent : cyan} fillOpacity={speaking ? 1 : 0.5} />
      </Drawing>
    </span>
  );
}

function NoData({ size = 96 }: SkinSlotProps['empty.generic']) {
  return (
    <Drawing grid={[96, 48]} size={size}>
      <rect x="1" y="1" width="94" height="46" rx="3" stroke={line} strokeDasharray="4 3" />
      <path d={brackets(1, 1, 95, 47, 7)} {...sharpPen(2)} stroke={accent} />
      <text x="48.8" y="28" {...typed} fill={faint} fontSize="11" letterSpacing="0.14em" textAnchor="middle">
        NO_DATA
      </text>
    </Drawing>
  );
}

/** Beside a question to the user, who may answer at its prompt. */
function Answering({ size = 120 }: SkinSlotProps['empty.chat']) {
  return (
    <Drawing grid={[96, 48]} size={size}>
      <path d="M4 4h88v32H30l-8 9v-9H4Z" fill={page} stroke={line} />
      <path d={brackets(4, 4, 92, 36, 7)} {...sharpPen(2)} stroke={accent} />
      <path d="m14 14 6 6-6 6" {...sharpPen(2.4)} stroke={letters} />
      <path className="cy-blink" d="M25 25h9" {...sharpPen(2.4)} stroke={letters} />
    </Drawing>
  );
}

function LevelTile({ size = 32 }: SkinSlotProps['brand.mark']) {
  return (
    <Drawing grid={32} size={size}>
      <rect x="0.8" y="0.8" width="30.4" height="30.4" rx="3" fill={page} stroke={accent} strokeWidth="1.4" />
      <path d="M4 9V4h5" {...sharpPen(1.6)} stroke={accent} />
      <path d="M8 13v6M12 9v14M16 6v20M20 11v10M24 14v4" {...sharpPen(2)} stroke={accent} />
    </Drawing>
  );
}

/** A microphone in a viewfinder; where it is small, the corners would run into it. */
function MicSight({ size = 24 }: SkinSlotProps['icon.mic']) {
  return (
    <Drawing grid={24} size={size} {...sharpPen(1.6, 'square')}>
      {size < 20 ? (
        <g strokeWidth="2">{signs.microphone}</g>
      ) : (
        <>
          <path d="M2 4V2h2M20 2h2v2M22 20v2h-2M4 22H2v-2" />
          <path d="M10 5h4v8h-4Z" fill="currentColor" />
          <path d="M6.5 11v2.5l3 3h5l3-3V11M12 17v2.5M9 19.5h6" />
        </>
      )}
    </Drawing>
  );
}

function RadarMarker({ x, y, selected }: SkinSlotProps['profile.radar.marker']) {
  if (!selected) return <rect x={x - 2.5} y={y - 2.5} width="5" height="5" fill={accent} />;
  return (
    <>
      <rect x={x - 4} y={y - 4} width="8" height="8" fill={cyan} />
      <path d={brackets(x - 7, y - 7, x + 7, y + 7, 3)} fill="none" {...sharpPen(1.4)} stroke={cyan} />
    </>
  );
}

const radarLook = {
  outerRing: { fill: page, stroke: accent, strokeWidth: 1.4, strokeOpacity: 0.6, strokeLinejoin: 'miter' },
  innerRing: { fill: 'none', stroke: faint, strokeWidth: 0.8, strokeOpacity: 0.5, strokeLinejoin: 'miter' },
  data: { fill: accent, fillOpacity: 0.12, stroke: accent, strokeWidth: 1.8, strokeLinejoin: 'miter' },
} as const;

const railTicks = Array.from({ length: 13 }, (_, index) => `M${20 * index} 3h1v3h-1Z`).join('');

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': HexRain,
  'chrome.hud': TerminalHud,
  'nav.icon': ({ item }) => (
    <Drawing grid={24} size={20} {...sharpPen(1.7, 'square')}>
      {navSigns[item]}
    </Drawing>
  ),
  'record.button': RecordFace,
  'record.idle.companion': Prompt,
  'record.processing': Scanner,
  'icon.mic': MicSight,
  'icon.momentType': momentIcon(momentSigns, sharpPen(1.8, 'square')),
  'player.toggle': PlaybackGlyph,
  'player.rail': ({ progress }) => (
    <Rail progress={progress}>
      {(played) => (
        <>
          <path d="M0 7h260v4H0Z" fill={colour('pv-line-strong', 0.5)} />
          <path d={`M0 7h${260 * played}v4H0Z`} fill={accent} />
          <path d={railTicks} fill={colour('pv-faint', 0.5)} />
          <path d={`M${1 + 258 * played} 1v16`} stroke={cyan} strokeWidth="2" strokeLinecap="butt" />
        </>
      )}
    </Rail>
  ),
  'summary.icon': (section) => <SummaryIconBox {...section} signs={summarySigns} pen={sharpPen(1.8)} />,
  'profile.radar.path': (path) => <RadarPath {...path} look={radarLook} />,
  'profile.radar.marker': RadarMarker,
  'chat.assistant.avatar': CoreAvatar,
  'auth.companion': SignInTerminal,
  'empty.generic': NoData,
  'empty.timeline': NoData,
  'empty.chat': Answering,
  'empty.profile': NoData,
  'brand.mark': LevelTile,
};
