// Drawn with two neon tubes, a magenta and a teal one, on glass.
import { useId } from 'react';
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import type { SkinSlotProps, SkinSlotSet } from '../../core/ui/SkinSlot';
import { colour, Drawing, roundPen } from '../kit/Drawing';
import { momentIcon } from '../kit/momentIcon';
import { momentOutlines, outlines } from '../kit/outlines';
import { RadarPath } from '../kit/RadarPath';
import { Bead, Rail } from '../kit/Rail';
import { DayStatus } from '../kit/StatusDisplay';
import { SummaryIconBox } from '../kit/SummaryIconBox';

const magenta = colour('pv-accent');
const teal = colour('pv-blue');

const signs = outlines('round');

const navSigns = {
  record: signs.microphone,
  timeline: signs.list,
  chat: signs.speech,
  profile: signs.person,
};

const momentSigns = {
  ...momentOutlines(signs),
  reflection: (
    <>
      <circle cx="12" cy="12" r="8.5" />
      <path d="M12 8.2v7.6M8.2 12h7.6" />
    </>
  ),
};

const summarySigns = {
  todo: signs.check,
  decisions: <path d="M13.5 2.8 5 13.6h6l-1 7.6 8.8-11h-6.3Z" />,
  meeting_overview: (
    <>
      <rect x="3" y="5" width="18" height="14" rx="3" />
      <path d="M7.5 10h9M7.5 14.2h5" />
    </>
  ),
  questions: signs.question,
  knowledge_points: (
    <>
      <rect x="7" y="7" width="10" height="10" rx="2" />
      <path d="M10 3v4M14 3v4M10 17v4M14 17v4M3 10h4M3 14h4M17 10h4M17 14h4" />
    </>
  ),
  examples: <path d="m12 3.2 2.7 5.6 6.1.8-4.5 4.3 1.1 6.1-5.4-3-5.4 3 1.1-6.1-4.5-4.3 6.1-.8Z" />,
  risks_issues: signs.exclamation,
  conflicts: signs.cross,
  timeline: (
    <>
      <path d="M12 7.4v2.2M12 14.4v2.2" />
      {[5, 12, 19].map((y) => (
        <circle key={y} cx="12" cy={y} r="2.4" />
      ))}
    </>
  ),
  quotes: signs.quotes,
  speakers: (
    <>
      <circle cx="8.8" cy="8" r="3.4" />
      <path d="M2.8 19.5c.4-3.9 2.6-5.7 6-5.7s5.6 1.8 6 5.7M15.8 4.9a3.4 3.4 0 0 1 0 6.2M18 14.4c1.9.8 3 2.5 3.2 5.1" />
    </>
  ),
  full_content: (
    <>
      <rect x="3.5" y="3.5" width="17" height="17" rx="3" />
      <path d="M3.5 9.2h17M3.5 14.8h17" />
    </>
  ),
};

function Ambience() {
  return (
    <div className="pv-ambience pv-pk-glows" aria-hidden="true">
      <i />
      <i />
    </div>
  );
}

function Hud() {
  return <DayStatus className="pv-pk-hud" signs={{ light: '◐', dark: '◑' }} />;
}

function Turntable({ state }: SkinSlotProps['record.button']) {
  return (
    <span className={`pv-pk-deck is-${state}`}>
      <span className="pv-pk-deck__record" />
      <span className="pv-pk-deck__arm" />
      {state === 'recording' && <span className="pv-pk-deck__stop" />}
    </span>
  );
}

/** A tube that is lit: its colour, and along its middle the light itself. */
function Tube({ d, width, stroke = magenta }: { d: string; width: number; stroke?: string }) {
  return (
    <>
      <path d={d} {...roundPen(width, stroke)} />
      <path d={d} {...roundPen(width * 0.28, 'rgb(255 255 255 / var(--pk-lit))')} />
    </>
  );
}

function Waves({ state }: SkinSlotProps['record.idle.companion']) {
  return (
    <span className={`pv-figure pk-waves is-${state}`}>
      <Drawing grid={[120, 160]}>
        <path
          className="pk-waves__low"
          d="M18 116c7-9 14-9 21 0s14 9 21 0 14-9 21 0 14 9 21 0"
          {...roundPen(2.4, teal)}
        />
        <Tube d="M18 80c7-30 14-30 21 0s14 30 21 0 14-30 21 0 14 30 21 0" width={3.4} />
        <g fill={magenta}>
          <circle cx="18" cy="80" r="4.6" />
          <circle cx="102" cy="80" r="4.6" />
        </g>
      </Drawing>
    </span>
  );
}

function TurningArc({ size = 96 }: SkinSlotProps['record.processing']) {
  return (
    <span className="pv-figure pk-neon">
      <Drawing grid={96} size={size}>
        <circle cx="48" cy="48" r="34" {...roundPen(3, colour('pv-blue', 0.25))} />
        <path className="pk-arc" d="M48 14a34 34 0 0 1 34 34" {...roundPen(4, magenta)} />
      </Drawing>
    </span>
  );
}

function NeonSign({ size = 140 }: SkinSlotProps['auth.companion']) {
  return (
    <Drawing grid={140} size={size}>
      <path d="M70 106v22M44 129h52" {...roundPen(4, teal)} />
      <rect
        x="10"
        y="12"
        width="120"
        height="94"
        rx="18"
        fill={colour('pv-panel', 0.55)}
        stroke={colour('pv-blue', 0.5)}
        strokeWidth="1.6"
      />
      <path d="M28 13h26L24 105a17 17 0 0 1-13-15V30a17 17 0 0 1 17-17Z" fill="var(--pk-glass-soft)" />
      <g className="pk-neon">
        <Tube d="M57 84V35h16a14.5 14.5 0 0 1 0 29H57" width={5} />
      </g>
    </Drawing>
  );
}

/** In a ring of light, which a small one has no room for. */
function Microphone({ size = 24 }: SkinSlotProps['icon.mic']) {
  return (
    <Drawing grid={24} size={size} {...roundPen(1.5)}>
      {size < 18 ? (
        signs.microphone
      ) : (
        <>
          <circle cx="12" cy="12" r="8.5" stroke={colour('pv-blue', 0.45)} strokeDasharray="3 3" />
          <rect x="10" y="6.2" width="4" height="7" rx="2" />
          <path d="M7.8 11.2a4.2 4.2 0 0 0 8.4 0M12 15.4v2M10 17.4h4" />
        </>
      )}
    </Drawing>
  );
}

function Lens({ size = 28, speaking = false }: SkinSlotProps['chat.assistant.avatar']) {
  return (
    <Drawing grid={28} size={size}>
      <circle cx="14" cy="14" r="12" stroke={magenta} strokeWidth="3" />
      <circle cx="14" cy="14" r="5" fill={speaking ? teal : colour('pv-ink', 0.25)} />
    </Drawing>
  );
}

function EmptyDial({ size = 96 }: SkinSlotProps['empty.generic']) {
  return (
    <Drawing grid={96} size={size} className="pk-neon">
      <circle cx="48" cy="48" r="34" {...roundPen(2, colour('pv-accent', 0.34))} />
      <circle cx="48" cy="48" r="24" {...roundPen(2, colour('pv-blue', 0.36))} strokeDasharray="5 5" />
      <circle cx="48" cy="48" r="6" fill={colour('pv-accent', 0.5)} />
    </Drawing>
  );
}

function Equaliser({ size = 32 }: SkinSlotProps['brand.mark']) {
  const id = useId();
  return (
    <Drawing grid={32} size={size}>
      <linearGradient id={id} x2="1" y2="1">
        <stop stopColor={magenta} />
        <stop offset="0.5" stopColor={colour('pv-accent', 0.72)} />
        <stop offset="1" stopColor={teal} />
      </linearGradient>
      <rect width="32" height="32" rx="8" fill={`url(#${id})`} />
      <path d="M8.5 14.5v3M13.5 10.5v11M18.5 12.5v7M23.5 15.5v1" {...roundPen(3, '#fff')} opacity="0.94" />
    </Drawing>
  );
}

function RadarMarker({ x, y, selected }: SkinSlotProps['profile.radar.marker']) {
  if (!selected) return <circle cx={x} cy={y} r="2.4" fill={magenta} />;
  return (
    <>
      <circle cx={x} cy={y} r="3.4" fill={teal} />
      <circle cx={x} cy={y} r="6" fill="none" stroke={colour('pv-blue', 0.6)} strokeWidth="1.4" />
    </>
  );
}

const line = colour('pv-line-strong');
const radarLook = {
  outerRing: { fill: colour('pv-panel', 0.5), stroke: line, strokeOpacity: 0.8, strokeWidth: 1.4 },
  innerRing: { fill: 'none', stroke: line, strokeOpacity: 0.45, strokeWidth: 0.9 },
  data: { fill: magenta, fillOpacity: 0.14, stroke: magenta, strokeWidth: 2.4, strokeLinejoin: 'round' },
} as const;

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': Ambience,
  'chrome.hud': Hud,
  'nav.icon': ({ item }) => (
    <Drawing grid={24} size={20} {...roundPen(1.5)}>
      {navSigns[item]}
    </Drawing>
  ),
  'record.button': Turntable,
  'record.idle.companion': Waves,
  'record.processing': TurningArc,
  'icon.mic': Microphone,
  'icon.momentType': momentIcon(momentSigns, roundPen(1.5)),
  'player.toggle': PlaybackGlyph,
  'player.rail': ({ progress }) => (
    <Rail progress={progress}>
      {(played) => {
        const knob = 4 + 252 * played;
        return (
          <>
            <path d="M4 9H256" stroke={line} strokeOpacity="0.4" strokeWidth="5" />
            {played > 0 && <path d={`M4 9H${knob}`} stroke={magenta} strokeWidth="5" />}
            <Bead x={knob} stroke={teal} strokeWidth="8.8" />
          </>
        );
      }}
    </Rail>
  ),
  'summary.icon': (section) => <SummaryIconBox {...section} signs={summarySigns} pen={roundPen(2)} />,
  'profile.radar.path': (path) => <RadarPath {...path} look={radarLook} />,
  'profile.radar.marker': RadarMarker,
  'chat.assistant.avatar': Lens,
  'auth.companion': NeonSign,
  'empty.generic': EmptyDial,
  'empty.timeline': EmptyDial,
  'empty.chat': EmptyDial,
  'empty.profile': EmptyDial,
  'brand.mark': Equaliser,
};
