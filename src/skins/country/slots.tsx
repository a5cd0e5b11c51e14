// Drawn with a soft pen: flowers, a record player, a kitten that wakes up when one begins.
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import type { RadarPoint, SkinSlotProps, SkinSlotSet } from '../../core/ui/SkinSlot';
import { colour, Drawing, roundPen } from '../kit/Drawing';
import { momentIcon } from '../kit/momentIcon';
import { momentOutlines, outlines } from '../kit/outlines';
import { RadarPath } from '../kit/RadarPath';
import { Bead, ProgressStroke, Rail } from '../kit/Rail';
import { DayStatus } from '../kit/StatusDisplay';
import { SummaryIconBox } from '../kit/SummaryIconBox';

const accent = colour('pv-accent');
const mint = colour('cs-mint');
const butter = colour('cs-butter');
const lavender = colour('cs-lavender');
const panel = colour('pv-panel');
const softLine = colour('cs-line-soft');

const signs = outlines('round');
const thin = { strokeWidth: 1.4 };
const fifths = [0, 72, 144, 216, 288];

const navSigns = {
  record: signs.microphone,
  timeline: signs.list,
  chat: signs.speech,
  profile: signs.person,
};

const momentSigns = {
  ...momentOutlines(signs),
  reflection: <path d="M12 3.5a6 6 0 1 1 0 12 6 6 0 0 1 0-12ZM12 15.5v5M8 20.5h8M9.5 8.5a3 3 0 0 1 2-2" />,
};

const summarySigns = {
  todo: <path d="M4.5 13.2c2 1 3.4 2.6 4.6 4.8C11.4 12 14.8 8 19.8 5.5" />,
  decisions: (
    <>
      <rect x="4" y="4" width="16" height="16" rx="4.5" />
      <path d="m8 12.3 3 3 5.2-6" />
    </>
  ),
  meeting_overview: (
    <>
      <path d="M12 7C9.6 5 6.5 4.6 3.5 5v13.5c3-.4 6.1 0 8.5 2 2.4-2 5.5-2.4 8.5-2V5c-3-.4-6.1 0-8.5 2Z" />
      <path d="M12 7v13.5" {...thin} />
    </>
  ),
  questions: signs.question,
  knowledge_points: (
    <path d="M12 21v-9.5M12 13c-.6-4.2-3.3-6.2-8-6 .2 4.4 3 6.6 8 6ZM12 11.5c.4-4.6 3-7.2 8-7.5.2 5-2.8 7.7-8 7.5Z" />
  ),
  examples: (
    <>
      <circle cx="7.5" cy="16.5" r="3.8" />
      <circle cx="16.5" cy="17" r="3.8" />
      <path d="M8 12.7C9 8.5 11 5.5 14.5 3.5c-.6 3.4.4 6.6 1.7 9.7" strokeWidth="1.5" />
    </>
  ),
  risks_issues: signs.exclamation,
  conflicts: <path d="M5.5 5.5c2 5.5 6.5 10 13 13M18.5 5.5c-2 5.5-6.5 10-13 13" />,
  timeline: (
    <>
      <path d="M12 3v18" {...thin} />
      {[6, 12, 18].map((y) => (
        <ellipse key={y} cx="12" cy={y} rx="3" ry="2.1" fill={colour('cs-panel-high')} strokeWidth="1.5" />
      ))}
    </>
  ),
  quotes: <g strokeWidth="1.6">{signs.quotes}</g>,
  speakers: (
    <>
      <path d="M4 8.5 4.3 4l3 2.2a7 7 0 0 1 3.4 0l3-2.2.3 4.5a5.3 5.3 0 1 1-10 0Z" strokeWidth="1.5" />
      <path d="m15 15.8.2-3.3 2.1 1.5a5 5 0 0 1 1.9 0l2.1-1.5.2 3.3a3.6 3.6 0 1 1-6.5 0Z" {...thin} />
    </>
  ),
  full_content: (
    <>
      <rect x="5" y="3.5" width="14" height="17" rx="3" />
      <path d="M9 9h6M9 13h6" {...thin} />
    </>
  ),
};

function Hud() {
  return <DayStatus className="pv-cs-hud" signs={{ light: '☀', dark: '☾' }} />;
}

function Ambience() {
  return (
    <>
      <div className="pv-ambience pv-cs-field" aria-hidden="true">
        <i className="is-blossom" />
        <i className="is-sprig" />
        <i className="is-garden" />
      </div>
      {['is-tulip', 'is-lavender', 'is-clover'].map((flower) => (
        <i key={flower} className={`pv-cs-decor ${flower}`} aria-hidden="true" />
      ))}
    </>
  );
}

function RecordFace({ state }: SkinSlotProps['record.button']) {
  return (
    <span className={`pv-cs-vinyl ${state === 'idle' ? '' : 'is-spinning'}`}>
      <span className={`pv-cs-vinyl__label ${state === 'recording' ? 'is-stop' : ''}`} />
    </span>
  );
}

/** Five petals around a centre, as large as the hand that draws it needs them. */
function Petals({ x, y, rx, ry, reach }: { x: number; y: number; rx: number; ry: number; reach: number }) {
  return fifths.map((turn) => (
    <ellipse key={turn} cx={x} cy={y - reach} rx={rx} ry={ry} transform={`rotate(${turn} ${x} ${y})`} />
  ));
}

function Wreath({ size = 96 }: SkinSlotProps['record.processing']) {
  return (
    <span className="pv-figure cs-wreath">
      <Drawing grid={96} size={size}>
        <g className="cs-wreath__ring">
          <circle cx="48" cy="48" r="32" {...roundPen(2.5, mint)} strokeDasharray="0.1 6.6" />
          {fifths.map((turn) => (
            <g key={turn} transform={`rotate(${turn} 48 48)`}>
              <g fill={accent}>
                <Petals x={48} y={16} rx={3.2} ry={4.4} reach={4.6} />
              </g>
              <circle cx="48" cy="16" r="2.8" fill={butter} />
              <path d="M63 17c6-3 11-1 12 5-6 1.5-10 0-12-5Z" fill={mint} />
            </g>
          ))}
        </g>
      </Drawing>
    </span>
  );
}

function CottageWindow({ size = 140 }: SkinSlotProps['auth.companion']) {
  return (
    <Drawing grid={[140, 161]} size={size}>
      <rect x="20" y="6" width="100" height="112" rx="22" fill={panel} />
      <path
        d="M20 88c18-16 34-14 50-4 18 11 34 6 50-8v22a20 20 0 0 1-20 20H40a20 20 0 0 1-20-20Z"
        fill={mint}
        fillOpacity="0.4"
      />
      <path
        d="M52 84c16-12 40-14 68-1v15a20 20 0 0 1-20 20H40c2-14 4-25 12-34Z"
        fill={mint}
        fillOpacity="0.4"
      />
      <circle cx="96" cy="34" r="9" fill={butter} />
      <path d="M70 6v112M20 58h100" {...roundPen(4, softLine)} />
      <rect x="20" y="6" width="100" height="112" rx="22" {...roundPen(5, softLine)} />
      <rect x="10" y="116" width="120" height="9" rx="4.5" fill={lavender} fillOpacity="0.55" />
      <path d="M54 128h32l-4 22a6 6 0 0 1-6 5H64a6 6 0 0 1-6-5Z" fill={accent} fillOpacity="0.75" />
      <rect x="50" y="124" width="40" height="8" rx="4" fill={accent} />
      <path d="M70 126c-2-14 1-24 0-36" {...roundPen(2.5, mint)} />
      <path d="M70 112c-9 1-14-3-15-11 9-1 14 3 15 11ZM70 104c1-8 6-12 14-11 0 8-5 12-14 11Z" fill={mint} />
      <path d="M63 88c0-7 3-12 7-15 4 3 7 8 7 15-4 5-10 5-14 0Z" fill={accent} />
    </Drawing>
  );
}

function FlowerFace({ size = 28, speaking = false }: SkinSlotProps['chat.assistant.avatar']) {
  return (
    <span className={`pv-figure ${speaking ? 'cs-sway' : ''}`}>
      <Drawing grid={28} size={size}>
        <g fill={accent} fillOpacity="0.85">
          <Petals x={14} y={14} rx={4.4} ry={5.6} reach={7} />
        </g>
        <circle cx="14" cy="14" r="4" fill={speaking ? butter : lavender} />
      </Drawing>
    </span>
  );
}

function SingleFlower({ size = 96 }: SkinSlotProps['empty.generic']) {
  return (
    <Drawing grid={96} size={size} {...roundPen(2, colour('pv-accent', 0.6))}>
      <circle cx="48" cy="30" r="6" />
      {[0, 90, 180, 270].map((turn) => (
        <path
          key={turn}
          d="M43.5 25.5C37 18 40 9 48 8s11 10 4.5 17.5"
          transform={`rotate(${turn + 45} 48 30)`}
        />
      ))}
      <path d="M48 52c-2 12 2 22 0 36" />
      <path d="M48 72c-10 2-17-2-20-11 10-2 17 2 20 11ZM48 80c2-10 9-14 19-12-2 10-9 14-19 12Z" />
    </Drawing>
  );
}

function LevelBadge({ size = 32 }: SkinSlotProps['brand.mark']) {
  return (
    <Drawing grid={32} size={size}>
      <circle cx="16" cy="16" r="14.5" fill={colour('pv-accent-soft')} stroke={accent} strokeWidth="1.5" />
      <path d="M10.5 13v6M16 9v14M21.5 12v8" {...roundPen(3, colour('pv-accent-dark'))} />
      <path d="M21 7.5c.8-3.8 3.6-5.8 8-5.5.2 4.3-2.8 6.8-8 5.5Z" fill={mint} />
    </Drawing>
  );
}

function RadarMarker({ x, y, selected }: SkinSlotProps['profile.radar.marker']) {
  if (!selected) return <circle cx={x} cy={y} r="2.6" fill={lavender} />;
  return (
    <>
      <g fill={accent}>
        <Petals x={x} y={y} rx={2.4} ry={3.6} reach={3.4} />
      </g>
      <circle cx={x} cy={y} r="2" fill={butter} />
    </>
  );
}

/** Each edge bulges like a petal; only the last one, back to the start, is straight. */
function petalPath([first = [0, 0], ...others]: readonly RadarPoint[]): string {
  return `M${first.join(' ')} ${others.map(([x, y]) => `A26 26 0 0 1 ${x} ${y}`).join(' ')} Z`;
}

const radarLook = {
  outerRing: { fill: panel, stroke: softLine, strokeWidth: 1.6, strokeOpacity: 0.7, strokeLinejoin: 'round' },
  innerRing: { fill: 'none', stroke: softLine, strokeOpacity: 0.32, strokeLinejoin: 'round' },
  data: { fill: accent, fillOpacity: 0.22, stroke: accent, strokeWidth: 2, strokeLinejoin: 'round' },
} as const;

const wavering = 'M3 9.5c22-1.6 41 1.3 63 .5s39-2 62-.4 43 1.3 65-.2 42-.8 64 .1';

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': Ambience,
  'chrome.hud': Hud,
  'nav.icon': ({ item }) => (
    <Drawing grid={24} size={20} {...roundPen(1.7)}>
      {navSigns[item]}
    </Drawing>
  ),
  'record.button': RecordFace,
  'record.idle.companion': ({ state }) => (
    <span className={`pv-figure cs-kitty ${state === 'starting' ? 'is-awake' : ''}`} aria-hidden="true" />
  ),
  'record.processing': Wreath,
  'icon.mic': ({ size = 24 }) => (
    <Drawing grid={24} size={size} {...roundPen(1.7)}>
      {signs.microphone}
      <circle cx="19" cy="5" r="1.6" fill={mint} stroke="none" />
    </Drawing>
  ),
  'icon.momentType': momentIcon(momentSigns, roundPen(1.7)),
  'player.toggle': PlaybackGlyph,
  'player.rail': ({ progress }) => (
    <Rail progress={progress}>
      {(played) => (
        <>
          <path d={wavering} stroke={softLine} strokeOpacity="0.5" strokeWidth="2" />
          <ProgressStroke d={wavering} played={played} stroke={mint} strokeWidth="3" />
          <Bead x={3 + 254 * played} y={9.4} stroke={accent} strokeWidth="8.8" />
          <Bead x={3 + 254 * played} y={9.4} stroke={butter} strokeWidth="3.6" />
        </>
      )}
    </Rail>
  ),
  'summary.icon': (section) => <SummaryIconBox {...section} signs={summarySigns} pen={roundPen(1.8)} />,
  'profile.radar.path': (path) => <RadarPath {...path} look={radarLook} dataPath={petalPath} />,
  'profile.radar.marker': RadarMarker,
  'chat.assistant.avatar': FlowerFace,
  'auth.companion': CottageWindow,
  'empty.generic': SingleFlower,
  'empty.timeline': SingleFlower,
  'empty.chat': SingleFlower,
  'empty.profile': SingleFlower,
  'brand.mark': LevelBadge,
};
