// Gold lines on a painted wall: niches, lamps, silk banners and flowers that open in a circle.
import type { ReactNode } from 'react';
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import type { SkinSlotProps, SkinSlotSet } from '../../core/ui/SkinSlot';
import { colour, Drawing, roundPen } from '../kit/Drawing';
import { momentIcon } from '../kit/momentIcon';
import { outlines } from '../kit/outlines';
import { RadarPath } from '../kit/RadarPath';
import { Bead, ProgressStroke, Rail } from '../kit/Rail';
import { DayStatus } from '../kit/StatusDisplay';
import { SummaryIconBox } from '../kit/SummaryIconBox';

const gold = colour('dh-gold');
const foil = colour('dh-foil');
const cinnabar = colour('dh-cinnabar');
const panel = colour('pv-panel');
const stoneGreen = colour('dh-stone-green');

const signs = outlines('round');
const thin = { strokeWidth: 1.3 };

const cloud = (
  <path d="M7 18.5a4 4 0 0 1-.6-8C6.9 6.8 9.7 4.5 12.6 4.5c3.2 0 5.5 2.2 5.9 5.3 3.4.8 4 7.2-.9 8.7M7 18.5h13.5M9.6 13.6a3.2 3.2 0 1 1 4.3 2.3 1.9 1.9 0 0 1-1.4-2.6" />
);

const lotus = (
  <>
    <path d="M12 4.5c3.6 3.6 3.6 8.6 0 12-3.6-3.4-3.6-8.4 0-12Z" />
    <path d="M8.9 9C6.9 8.4 5 8.5 3.5 9.2c.6 4.5 3.7 7.2 8.5 7.3 4.8-.1 7.9-2.8 8.5-7.3-1.5-.7-3.4-.8-5.4-.2M7.5 20h9" />
  </>
);

/** Rolled up at its right edge. */
const scroll = (
  <path d="M16.5 4.5H6a1.5 1.5 0 0 0-1.5 1.5v12A1.5 1.5 0 0 0 6 19.5h10.5M16.5 4.5a2 2 0 0 1 4 0v15a2 2 0 0 1-4 0Z" />
);

const navSigns = {
  record: (
    <>
      <path d="M12 3v2M6.5 17.5c1.4-2 1.5-4.3 1.6-6.7C8.3 7.3 9.6 5 12 5s3.7 2.3 3.9 5.8c.1 2.4.2 4.7 1.6 6.7ZM8.1 11.5h7.8" />
      <path d="M12 17.5v2" />
      <circle cx="12" cy="20.7" r="1.2" />
    </>
  ),
  timeline: (
    <>
      {scroll}
      <path d="M8 9h5M8 12.5h5M8 16h3" {...thin} />
    </>
  ),
  chat: cloud,
  profile: (
    <>
      <circle cx="12" cy="9" r="3.4" />
      <path d="M5.5 20.5c.6-4 3-6 6.5-6s5.9 2 6.5 6" />
      <path d="M5.3 11.5a7 7 0 1 1 13.4 0" {...thin} />
    </>
  ),
};

const momentSigns = {
  conversation: (
    <>
      <path d="M6 14.5a3.7 3.7 0 0 1-.3-7.3 4.7 4.7 0 0 1 8.9-.7 3.6 3.6 0 0 1 .9 7.1c-1.8 1-4 .9-6 .9l-3.5 2.7Z" />
      <path d="M18.8 11.5a3.2 3.2 0 0 1-.3 6v2.5l-2.7-2.3c-2 .2-3.8 0-5-.7" />
    </>
  ),
  note: signs.note,
  image: (
    <>
      <rect x="3.5" y="4.5" width="17" height="15" rx="1.5" />
      <path d="m4 17.5 4.7-5.3 3.6 3.6 2.7-2.6 5 4.3" />
      <circle cx="15.5" cy="8.8" r="1.7" />
    </>
  ),
  file: signs.page,
  link: signs.chain,
  feed: signs.broadcast,
  reflection: lotus,
};

const summarySigns = {
  todo: signs.check,
  decisions: (
    <>
      <path d="m12 3.5 8 8.5-8 8.5L4 12Z" />
      <circle cx="12" cy="12" r="1.7" fill="currentColor" stroke="none" />
    </>
  ),
  meeting_overview: (
    <>
      {scroll}
      <path d="M8 10h5M8 14h5" />
    </>
  ),
  questions: signs.question,
  knowledge_points: (
    <>
      <path d="M4 6.5h16M4 12h16M4 17.5h16" {...thin} />
      <g fill="currentColor" stroke="none">
        <circle cx="9" cy="6.5" r="2.2" />
        <circle cx="15.5" cy="12" r="2.2" />
        <circle cx="7.5" cy="17.5" r="2.2" />
      </g>
    </>
  ),
  examples: lotus,
  risks_issues: signs.exclamation,
  conflicts: (
    <>
      <path d="m5.5 5.5 4.3 4.3M14.2 14.2l4.3 4.3M18.5 5.5l-4.3 4.3M9.8 14.2l-4.3 4.3" />
      <circle cx="12" cy="12" r="3" />
    </>
  ),
  timeline: (
    <>
      <path d="M12 3v18" {...thin} />
      {[1, 0.75, 0.5].map((strength, index) => (
        <circle
          key={strength}
          cx="12"
          cy={6 + 6 * index}
          r="2.6"
          fill="currentColor"
          fillOpacity={strength}
          stroke="none"
        />
      ))}
    </>
  ),
  quotes: (
    <path d="M4.5 16c3.8.2 6-2 6-5.2a3 3 0 1 0-3 3 1.7 1.7 0 0 0 .6-3.2M13.5 16c3.8.2 6-2 6-5.2a3 3 0 1 0-3 3 1.7 1.7 0 0 0 .6-3.2" />
  ),
  speakers: (
    <>
      <circle cx="9" cy="8.5" r="3.3" />
      <path d="M3 19.5c.4-4 2.6-6 6-6s5.6 2 6 6M15.5 5.7a3 3 0 0 1 .3 5.7M17.5 14c2.1.7 3.3 2.5 3.5 5.5" />
    </>
  ),
  full_content: (
    <>
      <rect x="4" y="4" width="16" height="16" rx="1.5" />
      <path d="M4 9.5h16M4 14.5h16" {...thin} />
    </>
  ),
};

function Ambience() {
  return (
    <div className="pv-ambience pv-dh-cave" aria-hidden="true">
      <i className="is-wall" />
      <i className="is-wall is-right" />
      <i className="is-register" />
      <i className="is-vignette" />
      <i className="is-wheel" />
    </div>
  );
}

function Hud() {
  return <DayStatus className="pv-dh-hud" signs={{ light: '日光', dark: '夜窟' }} signLanguage="zh" />;
}

function Lamp({ size = 24, lit = false }: SkinSlotProps['icon.mic'] & { lit?: boolean }) {
  return (
    <Drawing grid={24} size={size} {...roundPen(1.6)}>
      <path d="M12 .8c3.3 2.9 3.3 6.8 0 7.2-3.3-.4-3.3-4.3 0-7.2Z" fill={lit ? 'currentColor' : 'none'} />
      <path d="M9.5 10.3h5M10.3 10.3c0 1-.5 1.5-1.5 2a4.2 4.2 0 0 0 1.5 7.5h3.4a4.2 4.2 0 0 0 1.5-7.5c-1-.5-1.5-1-1.5-2M7 16c3 1.3 7 1.3 10 0M8.5 19.8h7M6.5 22.5h11" />
    </Drawing>
  );
}

function RecordFace({ state }: SkinSlotProps['record.button']) {
  return (
    <span className="pv-ic">
      {state === 'recording' ? (
        <Drawing grid={24} size={52} {...roundPen(1.8)}>
          <rect x="7.4" y="7.4" width="9.2" height="9.2" rx="1.6" fill="currentColor" stroke="none" />
          <path d="M12 2.2v2M12 19.8v2M2.2 12h2M19.8 12h2" />
        </Drawing>
      ) : (
        <Lamp size={42} lit={state === 'starting'} />
      )}
    </span>
  );
}

interface NicheProps {
  width: number;
  height: number;
  /** The thickness of its outer line. */
  pen?: number;
  children?: ReactNode;
}

/** The frame of most figures: two nested arches on a base. */
function Niche({ width, height, pen = 1.8, children }: NicheProps) {
  const base = height - 6;
  const arch = (inset: number) => {
    const radius = width / 2 - inset;
    return `M${inset} ${base - 4}V${inset + radius}a${radius} ${radius} 0 0 1 ${2 * radius} 0V${base - 4}`;
  };
  return (
    <>
      <path d={`${arch(6)}Z`} fill={colour('dh-panel-high', 0.6)} />
      {children}
      <g {...roundPen(pen, gold)}>
        <path d={arch(6)} />
        <path d={arch(12)} strokeWidth={pen * 0.6} strokeOpacity="0.6" />
        <path d={`M2 ${base - 3}h${width - 4}M5 ${base + 3}h${width - 10}`} />
      </g>
    </>
  );
}

/** Lotus petals side by side, as a seat or an edge. */
function LotusSeat({ x, y, width }: { x: number; y: number; width: number }) {
  const step = width / 5;
  return (
    <g {...roundPen(1.3, gold)}>
      {[0, 4, 1, 3, 2].map((place) => {
        const middle = x - width / 2 + step * (place + 0.5);
        const half = step * 0.72;
        return (
          <path
            key={place}
            d={`M${middle} ${y}c${-half} -3 ${-half} -11 0 -17c${half} 6 ${half} 14 0 17Z`}
            fill={place % 2 ? stoneGreen : cinnabar}
            fillOpacity="0.85"
          />
        );
      })}
      <path d={`M${x - width / 2 - 3} ${y}h${width + 6}`} />
    </g>
  );
}

function BannerNiche({ state }: SkinSlotProps['record.idle.companion']) {
  return (
    <span className={`pv-figure dh-banner ${state === 'starting' ? 'is-lifted' : ''}`}>
      <Drawing grid={[120, 160]}>
        <Niche width={120} height={160}>
          <path d="M18 66a42 42 0 0 1 84 0v84H18Z" fill={colour('dh-lapis', 0.1)} />
          <circle cx="60" cy="84" r="27" fill={foil} fillOpacity="0.2" />
          <circle cx="60" cy="84" r="33" {...roundPen(1, gold)} strokeOpacity="0.5" strokeDasharray="0.1 5" />
          <g className="dh-banner__tails" {...roundPen(1.6, cinnabar)}>
            <path d="M50 50c-4 24 3 42-2 64M70 50c4 24-3 42 2 64" />
            <path d="m48 114-2.5 12M48 114l2.5 12M72 114l-2.5 12M72 114l2.5 12" strokeWidth="1.3" />
            <circle cx="48" cy="113" r="2.6" fill={foil} />
            <circle cx="72" cy="113" r="2.6" fill={foil} />
          </g>
          <g className="dh-banner__silk">
            <path d="M52 46h16v56l-8 13-8-13Z" fill={foil} {...roundPen(1.3, gold)} />
            <path d="M52 60h16M52 76h16M52 92h16" {...roundPen(1.3, cinnabar)} />
            <path d="m60 64.5 3.5 3.5-3.5 3.5-3.5-3.5ZM60 80.5l3.5 3.5-3.5 3.5-3.5-3.5Z" fill={stoneGreen} />
          </g>
          <g fill={cinnabar} fillOpacity="0.85">
            <path d="M30 42c14-3 24-9 30-19 6 10 16 16 30 19Z" />
            {[0, 1, 2, 3, 4].map((fold) => (
              <path key={fold} d={`M${30 + 12 * fold} 42h12c0 7-3 10-6 10s-6-3-6-10Z`} />
            ))}
          </g>
          <path d="M30 42h60" {...roundPen(1.8, foil)} />
          <circle cx="60" cy="21" r="2.6" fill={foil} />
          <LotusSeat x={60} y={146} width={62} />
        </Niche>
      </Drawing>
    </span>
  );
}

const eighths = [0, 45, 90, 135, 180, 225, 270, 315];

/** The painted ceiling of a cave: squares turned into each other around a flower. */
function Ceiling({ size = 96 }: SkinSlotProps['record.processing']) {
  return (
    <span className="pv-figure">
      <Drawing grid={96} size={size} {...roundPen(1.6, gold)}>
        <rect x="6" y="6" width="84" height="84" />
        <rect x="10" y="10" width="76" height="76" strokeWidth="1" strokeOpacity="0.6" />
        <g className="dh-ceiling">
          <path d="M48 11 85 48 48 85 11 48Z" fill={stoneGreen} fillOpacity="0.2" />
          <rect x="30" y="30" width="36" height="36" fill={panel} />
          {eighths.map((turn) => (
            <path
              key={turn}
              d="M48 44c-5-4-5-9 0-13 5 4 5 9 0 13Z"
              fill={turn % 90 ? foil : cinnabar}
              strokeWidth="1"
              transform={`rotate(${turn} 48 48)`}
            />
          ))}
          <circle cx="48" cy="48" r="4" fill={foil} />
        </g>
      </Drawing>
    </span>
  );
}

/** In gold leaf, on lapis so that it shines on sand too. */
function Mandala({ size = 32 }: SkinSlotProps['brand.mark']) {
  return (
    <Drawing grid={32} size={size} {...roundPen(1.2, foil)}>
      <circle cx="16" cy="16" r="16" fill={colour('dh-lapis')} stroke="none" />
      <g fill={foil} stroke="none">
        {Array.from({ length: 12 }, (_, index) => (
          <circle
            key={index}
            cx="16"
            cy="2.6"
            r="1.5"
            fillOpacity="0.85"
            transform={`rotate(${30 * index} 16 16)`}
          />
        ))}
        <circle cx="16" cy="16" r="2.2" />
      </g>
      <circle cx="16" cy="16" r="10.4" strokeOpacity="0.7" />
      {[0, 60, 120, 180, 240, 300].map((turn) => (
        <path
          key={turn}
          d="M16 13c-2.9-1.8-2.9-4.4 0-6.3 2.9 1.9 2.9 4.5 0 6.3Z"
          transform={`rotate(${turn} 16 16)`}
        />
      ))}
    </Drawing>
  );
}

function HaloNiche({ size = 140 }: SkinSlotProps['auth.companion']) {
  return (
    <Drawing grid={[140, 182]} size={size}>
      <Niche width={140} height={182}>
        <path d="M18 76a52 52 0 0 1 104 0v96H18Z" fill={colour('dh-lapis', 0.1)} />
        <path
          d="M70 30c26 16 42 36 42 62 0 24-18 40-42 40S28 116 28 92c0-26 16-46 42-62Z"
          fill={colour('dh-stone-green', 0.18)}
          {...roundPen(1.2, gold)}
        />
        <circle cx="70" cy="88" r="26" fill={foil} fillOpacity="0.22" />
        <circle cx="70" cy="88" r="26" {...roundPen(1.8, gold)} strokeDasharray="3 5" />
        <path d="M70 76c6 5.5 6.5 15 0 18-6.5-3-6-12.5 0-18Z" fill={cinnabar} fillOpacity="0.85" />
        <path
          d="M60 98h20c0 7-4 11-10 11s-10-4-10-11ZM70 109v9M62 119h16"
          fill={foil}
          {...roundPen(1.5, gold)}
        />
        <LotusSeat x={70} y={146} width={78} />
        <path d="M36 153h68M30 160h80" {...roundPen(1.5, gold)} />
      </Niche>
    </Drawing>
  );
}

const emptyMotifs = {
  lines: <path d="M40 45h24M44 52h16" />,
  timeline: <path d="M40 41h24M40 48h24M40 55h14" />,
  chat: <path d="M39 39h26v15H54l-5 5v-5H39ZM44 45h16M44 49h10" />,
  profile: (
    <>
      <circle cx="52" cy="43" r="5.5" />
      <path d="M41 61c1-7 5-10 11-10s10 3 11 10" />
    </>
  ),
};

function emptyNiche(motif: keyof typeof emptyMotifs) {
  return function EmptyNiche({ size = 108 }: SkinSlotProps['empty.generic']) {
    return (
      <Drawing grid={104} size={size}>
        <g transform="translate(10)">
          <Niche width={84} height={104} pen={1.6}>
            <path d="M16 42a26 26 0 0 1 52 0v52H16Z" fill={colour('dh-lapis', 0.1)} />
            <circle cx="42" cy="48" r="22" fill={foil} fillOpacity="0.22" />
            <circle cx="42" cy="48" r="22" {...roundPen(1, gold)} strokeDasharray="3 4" />
            <LotusSeat x={42} y={91} width={46} />
          </Niche>
        </g>
        <g {...roundPen(1.3, gold)} strokeOpacity="0.7">
          {emptyMotifs[motif]}
        </g>
      </Drawing>
    );
  };
}

function RadarMarker({ x, y, selected }: SkinSlotProps['profile.radar.marker']) {
  if (!selected)
    return <circle cx={x} cy={y} r="2.8" fill={panel} stroke={gold} strokeWidth="1.3" strokeOpacity="0.55" />;
  return (
    <>
      <circle cx={x} cy={y} r="4.4" fill={foil} stroke={gold} strokeWidth="1.3" />
      <circle cx={x} cy={y} r="1.5" fill={cinnabar} />
    </>
  );
}

const radarLook = {
  outerRing: { fill: panel, stroke: gold, strokeWidth: 1.6, strokeOpacity: 0.72 },
  innerRing: { fill: 'none', stroke: gold, strokeWidth: 0.9, strokeOpacity: 0.3 },
  data: { fill: stoneGreen, fillOpacity: 0.26, stroke: stoneGreen, strokeWidth: 1.8 },
} as const;

const thread = 'M2 9H258';

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': Ambience,
  'chrome.hud': Hud,
  'nav.icon': ({ item, active, variant }) => (
    <span className={`pv-figure dh-nav ${active ? 'is-active' : ''}`}>
      <Drawing grid={24} size={variant === 'mobile' ? 19 : 20} {...roundPen(1.6)}>
        {navSigns[item]}
      </Drawing>
    </span>
  ),
  'record.button': RecordFace,
  'record.idle.companion': BannerNiche,
  'record.processing': Ceiling,
  'icon.mic': Lamp,
  'icon.momentType': momentIcon(momentSigns, roundPen(1.6)),
  'player.toggle': PlaybackGlyph,
  'player.rail': ({ progress }) => (
    <Rail progress={progress}>
      {(played) => (
        <>
          <path d={thread} stroke={gold} strokeOpacity="0.28" strokeWidth="2" strokeLinecap="butt" />
          <Bead x={2} stroke={gold} strokeOpacity="0.6" strokeWidth="4.4" />
          <Bead x={258} stroke={gold} strokeOpacity="0.6" strokeWidth="4.4" />
          <ProgressStroke d={thread} played={played} stroke={foil} strokeWidth="3.2" strokeLinecap="butt" />
          <Bead x={2 + 256 * played} stroke={cinnabar} strokeWidth="9.6" />
          <Bead x={2 + 256 * played} stroke={foil} strokeWidth="7.2" />
        </>
      )}
    </Rail>
  ),
  'summary.icon': (section) => <SummaryIconBox {...section} signs={summarySigns} pen={roundPen(1.7)} />,
  'profile.radar.path': (path) => <RadarPath {...path} look={radarLook} />,
  'profile.radar.marker': RadarMarker,
  'chat.assistant.avatar': ({ size = 28 }) => <Mandala size={size} />,
  'auth.companion': HaloNiche,
  'empty.generic': emptyNiche('lines'),
  'empty.timeline': emptyNiche('timeline'),
  'empty.chat': emptyNiche('chat'),
  'empty.profile': emptyNiche('profile'),
  'brand.mark': Mandala,
};
