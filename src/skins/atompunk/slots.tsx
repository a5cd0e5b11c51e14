// An instrument panel of 1957: enamel casings and chrome edges, red needles on cream dials, green traces on dark screens.
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import { useReducedMotion } from '../../core/ui/reducedMotion';
import { useSkin, type SkinSlotProps, type SkinSlotSet } from '../../core/ui/SkinSlot';
import { colour, Drawing, sharpPen } from '../kit/Drawing';
import { momentIcon } from '../kit/momentIcon';
import { RadarPath } from '../kit/RadarPath';
import { Rail } from '../kit/Rail';
import { StatusDate, StatusDisplay } from '../kit/StatusDisplay';
import { SummaryIconBox } from '../kit/SummaryIconBox';
import { momentSigns, navSigns, summarySigns } from './signs';

const accent = colour('pv-accent');
const panel = colour('pv-panel');
const line = colour('pv-line');
const navy = colour('ap-navy');
const chrome = colour('ap-chrome-edge');
const green = colour('ap-green');
const orange = colour('ap-orange');
const yellow = colour('ap-yellow');
const enamel = colour('ap-enamel');
/** Cream in both appearances: by night the dials are lit. */
const dial = colour('ap-dial');
const glint = colour('ap-dial', 0.65);

function Ambience() {
  const still = useReducedMotion();
  return (
    <div className="pv-ambience pv-ap-ambience" aria-hidden="true">
      <i className="pv-ap-ambience__grain" />
      <i className="pv-ap-ambience__scanlines" />
      {!still && <i className="pv-ap-ambience__sweep" />}
    </div>
  );
}

function Hud() {
  const { appearance } = useSkin();
  return (
    <StatusDisplay className={`pv-ap-hud ${appearance === 'dark' ? 'is-dark' : ''}`}>
      <span className="pv-ap-hud__lamp" aria-hidden="true" />
      <StatusDate />
    </StatusDisplay>
  );
}

function GaugeFace({ state }: SkinSlotProps['record.button']) {
  return (
    <span className={`pv-ap-gauge ${state === 'idle' ? '' : 'is-live'}`}>
      <Drawing grid={64} size={62} {...sharpPen(2)}>
        <circle cx="32" cy="32" r="27" />
        {state === 'recording' ? (
          <rect x="20.5" y="20.5" width="23" height="23" rx="1.5" fill="currentColor" stroke="none" />
        ) : (
          <>
            <path d="M14 42a21 21 0 1 1 36 0M32 10.5v6M17 17l4 4M47 17l-4 4" />
            <circle cx="32" cy="42" r="3.5" fill="currentColor" stroke="none" />
          </>
        )}
      </Drawing>
      <span className="pv-ap-gauge__needle" />
    </span>
  );
}

/** Nine ticks around the needle's pivot, 15° apart; the last two are the red zone. */
const meterTicks = Array.from({ length: 9 }, (_, step) => {
  const angle = ((-60 + 15 * step) * Math.PI) / 180;
  const at = (radius: number) =>
    `${(60 + radius * Math.sin(angle)).toFixed(2)} ${(84 - radius * Math.cos(angle)).toFixed(2)}`;
  return { path: `M${at(34)}L${at(40)}`, isRed: step > 6 };
});

/** Waits beside the record button; once it is pressed, the needle jumps up and the lamp lights. */
function VuMeterCompanion({ state }: SkinSlotProps['record.idle.companion']) {
  const isArmed = state === 'starting';
  return (
    <span className={`pv-figure ap-vu ${isArmed ? 'is-armed' : ''}`}>
      <Drawing grid={120}>
        <path d="M4 10h112v100H4Z" fill={enamel} stroke={navy} strokeWidth="3" />
        <path d="M10 16h100v70H10Z" fill={dial} stroke={chrome} strokeWidth="2" />
        <path d="M30.56 67A34 34 0 0 1 84.04 59.96" stroke={navy} />
        <path d="M84.04 59.96A34 34 0 0 1 89.44 67" stroke={accent} strokeWidth="3" />
        {meterTicks.map(({ path, isRed }) => (
          <path key={path} d={path} stroke={isRed ? accent : navy} strokeWidth="2" />
        ))}
        <path
          d="M18 28h8M94 28h8M98 24v8M51 23l4 10 4-10M63 23v7l2 2h2l2-2v-7"
          stroke={navy}
          strokeWidth="2"
        />
        <g className="ap-vu__needle">
          <path d="M60 84V44" stroke={accent} strokeWidth="3" />
          <circle cx="60" cy="84" r="4" fill={navy} />
        </g>
        <g stroke={navy} strokeWidth="2">
          <path d="M16 92h18v12H16Z" fill={isArmed ? green : navy} />
          <path d="M42 92h18v12H42Z" fill={orange} />
          <path d="M68 92h36v12H68Z" fill={enamel} />
          <path d="M76 95v6M82 95v6M88 95v6M94 95v6" strokeWidth="1.5" />
        </g>
      </Drawing>
    </span>
  );
}

function Valve({ size = 96 }: SkinSlotProps['record.processing']) {
  return (
    <span className="pv-figure">
      <Drawing grid={96} size={size}>
        <path
          d="M30 68V34a18 18 0 0 1 13-17.3V10h10v6.7A18 18 0 0 1 66 34v34Z"
          fill={dial}
          fillOpacity="0.9"
        />
        <path d="M38 60V42h20v18M48 68V42" stroke={chrome} strokeWidth="2.5" />
        <path
          className="ap-tube__filament"
          d="M41 56V36l4.7 14L48 36l2.3 14L55 36v20"
          stroke={orange}
          strokeWidth="3"
        />
        <path d="M35 58V35a13 13 0 0 1 5-10" stroke="#fff" strokeOpacity="0.8" strokeWidth="2.5" />
        <path
          d="M30 68V34a18 18 0 0 1 13-17.3V10h10v6.7A18 18 0 0 1 66 34v34Z"
          stroke={navy}
          strokeWidth="3"
        />
        <path d="M34 80v9M43 80v9M53 80v9M62 80v9" stroke={chrome} strokeWidth="3" />
        <path d="M26 66h44v15H26Z" fill={enamel} stroke={navy} strokeWidth="3" />
        <path d="M28 71h40" stroke={chrome} strokeWidth="2.5" />
      </Drawing>
    </span>
  );
}

const knobs = [30, 50, 70, 90, 110];

function InstrumentPanel({ size = 140 }: SkinSlotProps['auth.companion']) {
  return (
    <span className="pv-figure">
      <Drawing grid={140} size={size}>
        <path d="M70 26 50 6M70 26 90 6" stroke={line} strokeWidth="2.5" />
        <circle cx="49" cy="6" r="4.5" fill={accent} />
        <circle cx="91" cy="6" r="4.5" fill={yellow} />
        <path d="M26 126h14v9H26ZM100 126h14v9h-14Z" fill={chrome} stroke={navy} strokeWidth="2.5" />
        <path d="M6 26h128v102H6Z" fill={enamel} stroke={navy} strokeWidth="4" />
        <g stroke={chrome} strokeWidth="2.5">
          <path d="M17 36h50v36H17Z" fill={dial} />
          <path d="M73 36h50v36H73Z" fill={navy} />
          <path d="M17 80h106v12H17Z" fill={dial} />
        </g>
        <path d="M22 65h8l7-21 8 21 6-12 5 12h6" stroke={accent} strokeWidth="2.5" />
        <path d="M79 54h38M98 41v26" stroke={chrome} strokeOpacity="0.5" />
        <path d="M79 65c8 0 8-22 19-22s11 22 19 22" stroke={green} strokeWidth="2.5" />
        <path d="M18.5 81.5h42v9h-42Z" fill={orange} />
        <path d="M34 81v4M50 81v4M66 81v4M82 81v4M98 81v4M111 81v4" stroke={navy} strokeWidth="1.5" />
        {knobs.map((x, index) => (
          <g key={x} transform={`rotate(${-60 + 35 * index} ${x} 109)`}>
            <circle
              cx={x}
              cy="109"
              r="7"
              fill={index === 1 ? accent : navy}
              stroke={chrome}
              strokeWidth="2"
            />
            <path d={`M${x} 109v-6`} stroke={dial} strokeWidth="2" />
          </g>
        ))}
      </Drawing>
    </span>
  );
}

function LampTile({ size = 28, speaking = false }: SkinSlotProps['chat.assistant.avatar']) {
  return (
    <span className={`pv-figure ${speaking ? 'ap-blink' : ''}`}>
      <Drawing grid={28} size={size}>
        <path d="M1.5 1.5h25v25h-25Z" fill={enamel} stroke={navy} strokeWidth="2.5" />
        <circle cx="14" cy="14" r="7" fill={speaking ? green : navy} stroke={chrome} strokeWidth="2" />
        <path d="M10.5 13.5a3.7 3.7 0 0 1 3.2-3.2" stroke={glint} strokeWidth="1.8" />
      </Drawing>
    </span>
  );
}

/** A name plate without a name: in its place the star of a wall clock. */
function BlankPlate({ size = 96 }: SkinSlotProps['empty.generic']) {
  return (
    <Drawing grid={[96, 48]} size={size}>
      <rect
        x="1"
        y="1"
        width="94"
        height="46"
        rx="2"
        fill={colour('pv-surface')}
        stroke={line}
        strokeWidth="2"
      />
      <g stroke={line} strokeWidth="2">
        <path d="M18 24h60M48 9v30M35 14.5l26 19M61 14.5l-26 19" />
      </g>
      <g fill={line}>
        <circle cx="17" cy="24" r="3.5" />
        <circle cx="79" cy="24" r="3.5" />
      </g>
      <g fill={orange} stroke={line} strokeWidth="1.2">
        <circle cx="35" cy="14.5" r="2.6" />
        <circle cx="61" cy="14.5" r="2.6" />
        <circle cx="35" cy="33.5" r="2.6" />
        <circle cx="61" cy="33.5" r="2.6" />
      </g>
      <circle cx="48" cy="24" r="6" fill={accent} stroke={line} strokeWidth="2" />
    </Drawing>
  );
}

function DialTile({ size = 32 }: SkinSlotProps['brand.mark']) {
  return (
    <Drawing grid={32} size={size} stroke={line} strokeWidth="2">
      <rect x="1" y="1" width="30" height="30" rx="2" fill={panel} />
      <path d="M16 2v4M16 26v4" />
      <circle cx="16" cy="16" r="8.5" fill={accent} />
      <circle cx="16" cy="16" r="3.4" fill={panel} stroke="none" />
    </Drawing>
  );
}

function RadarMarker({ x, y, selected }: SkinSlotProps['profile.radar.marker']) {
  const side = selected ? 9 : 6;
  return (
    <rect
      x={x - side / 2}
      y={y - side / 2}
      width={side}
      height={side}
      fill={selected ? accent : dial}
      stroke={selected ? dial : navy}
      strokeWidth="2"
    />
  );
}

/** The screen of a radar set, dark by day as well: the green trace would be lost on cream. */
const radarLook = {
  outerRing: { fill: navy, stroke: chrome, strokeWidth: 2.4, strokeLinejoin: 'miter' },
  innerRing: { fill: 'none', stroke: chrome, strokeOpacity: 0.45, strokeLinejoin: 'miter' },
  data: { fill: green, fillOpacity: 0.24, stroke: green, strokeWidth: 2.4, strokeLinejoin: 'miter' },
} as const;

const railTicks = Array.from({ length: 9 }, (_, step) => `M${26 * (step + 1)} 1v4`).join('');

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': Ambience,
  'chrome.hud': Hud,
  'nav.icon': ({ item }) => (
    <Drawing grid={24} size={20} {...sharpPen(2)}>
      {navSigns[item]}
    </Drawing>
  ),
  'record.button': GaugeFace,
  'record.idle.companion': VuMeterCompanion,
  'record.processing': Valve,
  'icon.mic': ({ size = 24 }) => (
    <Drawing grid={24} size={size} {...sharpPen(2)}>
      {navSigns.record}
      <path d="M11 6h2v2h-2Z" fill="currentColor" stroke="none" />
    </Drawing>
  ),
  'icon.momentType': momentIcon(momentSigns, sharpPen(2)),
  'player.toggle': PlaybackGlyph,
  'player.rail': ({ progress }) => (
    <Rail progress={progress}>
      {(played) => (
        <>
          <path d="M0 6h260v6H0Z" fill={colour('pv-bg')} />
          <path d={`M0 6h${260 * played}v6H0Z`} fill={orange} />
          <path d="M0 6h260v6H0Z" stroke={line} strokeWidth="2" />
          <g strokeLinecap="butt">
            <path d={railTicks} stroke={chrome} strokeWidth="1.4" />
            <path d={`M${2 + 256 * played} 0v18`} stroke={line} strokeWidth="8" />
            <path d={`M${2 + 256 * played} 2v14`} stroke={chrome} strokeWidth="4" />
          </g>
        </>
      )}
    </Rail>
  ),
  'summary.icon': (section) => <SummaryIconBox {...section} signs={summarySigns} pen={sharpPen(2.2)} />,
  'profile.radar.path': (path) => <RadarPath {...path} look={radarLook} />,
  'profile.radar.marker': RadarMarker,
  'chat.assistant.avatar': LampTile,
  'auth.companion': InstrumentPanel,
  'empty.generic': BlankPlate,
  'empty.timeline': BlankPlate,
  'empty.chat': BlankPlate,
  'empty.profile': BlankPlate,
  'brand.mark': DialTile,
};
