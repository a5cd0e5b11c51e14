// A soda parlour: fruit from the shelf, wrapped candy, and bubbles wherever something is under way.
import type { SVGProps } from 'react';
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import type { SkinSlotProps, SkinSlotSet } from '../../core/ui/SkinSlot';
import { colour, Drawing, roundPen } from '../kit/Drawing';
import { momentIcon } from '../kit/momentIcon';
import { RadarPath } from '../kit/RadarPath';
import { Bead, Rail } from '../kit/Rail';
import { DayStatus } from '../kit/StatusDisplay';
import { SummaryIconBox } from '../kit/SummaryIconBox';
import { momentSigns, summarySigns } from './signs';

const watermelon = colour('fz-watermelon');
const mango = colour('fz-mango');
const fizz = colour('fz-fizz');
const syrup = colour('fz-syrup');
const lime = colour('fz-lime');
const lychee = colour('fz-lychee');
const glass = 'rgb(var(--fz-glass-hi) / var(--fz-glass-hi-a))';
const frost = 'rgb(var(--fz-frost) / var(--fz-frost-a))';

const fruits = ['is-watermelon', 'is-lemon', 'is-kiwi', 'is-strawberry', 'is-blueberry', 'is-cherry'];

function Ambience() {
  return (
    <div className="pv-ambience pv-fz-amb" aria-hidden="true">
      {fruits.map((fruit) => (
        <i key={fruit} className={`pv-fz-amb__fruit ${fruit}`} />
      ))}
      <i className="pv-fz-amb__bubbles" />
      <i className="pv-fz-amb__bubbles is-right" />
    </div>
  );
}

function Hud() {
  return <DayStatus className="pv-fz-hud" signs={{ light: '❄', dark: '★' }} />;
}

type WrappedCandyProps = SVGProps<SVGSVGElement> & { size?: number; lit?: boolean };

/** In the colour of the text around it; a lit one has a stripe more. */
function WrappedCandy({ size = 32, lit = false, ...svg }: WrappedCandyProps) {
  const paper = 'M9.5 16 3.4 8.8 3 12.3 1.3 13.4 2.5 16 1.3 18.6 3 19.7 3.4 23.2Z';
  return (
    <Drawing grid={32} size={size} {...svg}>
      <g fill="currentColor" opacity="0.55" {...roundPen(1)}>
        <path d={paper} />
        <path d={paper} transform="matrix(-1 0 0 1 32 0)" />
      </g>
      <circle cx="16" cy="16" r="8" fill="currentColor" />
      <path
        d={`M13 10.8v10.4M19 10.8v10.4${lit ? 'M16 10v12' : ''}`}
        {...roundPen(1.6, colour('fz-glass-hi', 0.9))}
      />
    </Drawing>
  );
}

function SodaBottle({ size = 24, fizzing = false }: { size?: number; fizzing?: boolean }) {
  return (
    <Drawing grid={24} size={size} {...roundPen(1.8)}>
      <path d="M9.8 2.8h4.4M10.4 3v3.2c0 2.2-3.4 3-3.4 6.5v6.1a2.4 2.4 0 0 0 2.4 2.4h5.2a2.4 2.4 0 0 0 2.4-2.4v-6.1c0-3.5-3.4-4.3-3.4-6.5V3" />
      <path d="M7 13.2c1.7-1 3.3-1 5 0s3.3 1 5 0" strokeWidth="1.4" />
      <g fill="currentColor" stroke="none">
        <circle cx="10.4" cy="17.6" r="1.1" opacity="0.7" />
        <circle cx="13.8" cy="16.4" r="0.9" opacity="0.55" />
        {fizzing && (
          <>
            <circle cx="12.4" cy="10.2" r="1" opacity="0.8" />
            <circle cx="11.5" cy="6.9" r="0.8" opacity="0.6" />
          </>
        )}
      </g>
    </Drawing>
  );
}

function RecordFace({ state }: SkinSlotProps['record.button']) {
  return (
    <span className="pv-ic">
      {state === 'recording' ? (
        <Drawing grid={24} size={26}>
          <rect x="6.6" y="6.6" width="10.8" height="10.8" rx="3" fill="currentColor" />
          <path d="M9 11.4V9.6M9 14v.1" {...roundPen(1.2, colour('fz-glass-hi', 0.75))} />
        </Drawing>
      ) : (
        <SodaBottle size={26} fizzing={state === 'starting'} />
      )}
    </span>
  );
}

function SodaGlass({ state }: SkinSlotProps['record.idle.companion']) {
  return (
    <span className={`pv-figure fz-glass ${state === 'starting' ? 'is-fizzing' : ''}`}>
      <Drawing grid={[120, 160]}>
        <ellipse cx="60" cy="152" rx="36" ry="5" fill={colour('fz-syrup', 0.16)} />
        <path d="M56 132 80 26l22-10" {...roundPen(8, lime)} />
        <path
          d="M56 132 80 26l22-10"
          stroke={colour('fz-glass-hi', 0.65)}
          strokeWidth="8"
          strokeDasharray="4 9"
          strokeLinejoin="round"
        />
        <path
          d="M24 42 33 141a9 9 0 0 0 9 8h36a9 9 0 0 0 9-8l9-99Z"
          fill={colour('fz-fizz', 0.22)}
          {...roundPen(3, syrup)}
        />
        <path
          d="M30.5 72c7-5 13-5 20 0s13 5 20 0 12-5 18.9-1L83.5 140a6 6 0 0 1-6 5.5h-35a6 6 0 0 1-6-5.5Z"
          fill={colour('fz-watermelon', 0.55)}
        />
        <g fill={colour('fz-glass-hi', 0.5)} {...roundPen(1.5, glass)}>
          <rect x="38" y="66" width="17" height="17" rx="4.5" transform="rotate(-14 46 74)" />
          <rect x="63" y="72" width="15" height="15" rx="4" transform="rotate(18 70 80)" />
        </g>
        <g className="fz-glass__bubbles" fill={colour('fz-fizz', 0.75)} {...roundPen(1, glass)}>
          <circle cx="48" cy="126" r="4" />
          <circle cx="68" cy="132" r="3" />
          <circle cx="58" cy="108" r="3.4" />
          <circle cx="73" cy="112" r="2.6" />
        </g>
        <path d="M32 54 39.5 132" {...roundPen(4, glass)} />
        <circle cx="25" cy="38" r="18" fill={mango} {...roundPen(2.5, syrup)} />
        <circle cx="25" cy="38" r="13" fill={colour('fz-glass-hi', 0.35)} />
        <path d="M25 26v24M14.6 32l20.8 12M35.4 32 14.6 44" {...roundPen(2, colour('fz-glass-hi', 0.85))} />
      </Drawing>
    </span>
  );
}

function Lollipop({ size = 96 }: SkinSlotProps['record.processing']) {
  return (
    <span className="pv-figure fz-lolly">
      <Drawing grid={96} size={size}>
        <path d="M48 74v18" {...roundPen(5, syrup)} />
        <g className="fz-lolly__swirl">
          <circle cx="48" cy="44" r="31" fill={lychee} stroke={syrup} strokeWidth="2.5" />
          <path
            d="M48 44a4 4 0 0 1 8 0 8 8 0 0 1-16 0 12 12 0 0 1 24 0 16 16 0 0 1-32 0 20 20 0 0 1 40 0 24 24 0 0 1-48 0"
            {...roundPen(4.5, watermelon)}
          />
        </g>
        <path d="M27 34c3-7 8-11 14-13" {...roundPen(3, glass)} />
      </Drawing>
    </span>
  );
}

function CandyDispenser({ size = 140 }: SkinSlotProps['auth.companion']) {
  return (
    <Drawing grid={[140, 168]} size={size}>
      <path d="M44 142 39 161M96 142l5 19" {...roundPen(6, syrup)} />
      <rect x="22" y="14" width="96" height="128" rx="20" fill={frost} />
      <rect
        x="22"
        y="14"
        width="96"
        height="128"
        rx="20"
        fill={colour('fz-fizz', 0.16)}
        {...roundPen(3, syrup)}
      />
      <rect x="32" y="40" width="76" height="42" rx="14" fill={frost} {...roundPen(2, syrup)} />
      <rect x="32" y="91" width="50" height="38" rx="14" fill={frost} {...roundPen(2, syrup)} />
      <WrappedCandy x="38" y="46" size={30} color={watermelon} />
      <WrappedCandy x="72" y="46" size={30} color={mango} />
      <WrappedCandy x="42" y="95" size={30} color={lime} />
      <circle cx="98" cy="110" r="9" fill={mango} {...roundPen(2, syrup)} />
      <path d="m93 115 10-10" {...roundPen(3, syrup)} />
      {[0, 1, 2, 3, 4, 5].map((stripe) => (
        <path
          key={stripe}
          d={`M${16 + stripe * 18} 8h18v16a9 9 0 0 1-18 0Z`}
          fill={stripe % 2 ? colour('fz-glass-hi') : watermelon}
          {...roundPen(2, syrup)}
        />
      ))}
      <path d="M39 57v10M39 105v8" {...roundPen(3, glass)} />
    </Drawing>
  );
}

function CandyFace({ size = 28, speaking = false }: SkinSlotProps['chat.assistant.avatar']) {
  return (
    <span className={`pv-figure fz-figure--berry ${speaking ? 'fz-pop' : ''}`}>
      <WrappedCandy size={size} lit={speaking} />
    </span>
  );
}

function CandyPicture({ size = 120 }: SkinSlotProps['empty.chat']) {
  return <span className="pv-fz-empty" style={{ width: size, height: size * 0.75 }} aria-hidden="true" />;
}

const navFruits = { record: 'watermelon', timeline: 'lemon', chat: 'blueberry', profile: 'strawberry' };

function NavFruit({ item, active, variant }: SkinSlotProps['nav.icon']) {
  const classes = [
    `pv-fz-nav pv-fz-nav--${navFruits[item]}`,
    variant === 'mobile' && 'pv-fz-nav--mobile',
    active && 'is-active',
  ];
  return <span className={classes.filter(Boolean).join(' ')} aria-hidden="true" />;
}

function CandyRail({ progress }: SkinSlotProps['player.rail']) {
  return (
    <Rail progress={progress}>
      {(played) => {
        const knob = 2 + 256 * played;
        return (
          <>
            <path d="M3 9h254" stroke={colour('fz-fizz', 0.28)} strokeWidth="6" />
            <path d={`M3 9H${knob}`} stroke={watermelon} strokeWidth="6" />
            <path d={`M4 7.8H${knob}`} stroke={colour('fz-glass-hi', 0.6)} strokeWidth="1.6" />
            <Bead x={knob} stroke={syrup} strokeWidth="14" />
            <Bead x={knob} stroke={fizz} strokeWidth="11.5" />
            <Bead x={knob} y={7.2} stroke={glass} strokeWidth="4" />
          </>
        );
      }}
    </Rail>
  );
}

const radarLook = {
  outerRing: {
    fill: colour('pv-panel'),
    stroke: syrup,
    strokeWidth: 1.8,
    strokeOpacity: 0.42,
    strokeLinejoin: 'round',
  },
  innerRing: { fill: 'none', stroke: syrup, strokeOpacity: 0.2, strokeLinejoin: 'round' },
  data: {
    fill: watermelon,
    fillOpacity: 0.26,
    stroke: watermelon,
    strokeWidth: 2.2,
    strokeLinejoin: 'round',
  },
} as const;

function RadarMarker({ x, y, selected }: SkinSlotProps['profile.radar.marker']) {
  const rim = { stroke: syrup, strokeWidth: 1.2 };
  if (!selected) return <circle cx={x} cy={y} r="3" fill={fizz} {...rim} strokeOpacity="0.4" />;
  return (
    <>
      <circle cx={x} cy={y} r="4.8" fill={mango} {...rim} strokeOpacity="0.85" />
      <circle cx={x - 1.2} cy={y - 1.4} r="1.2" fill={glass} />
    </>
  );
}

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': Ambience,
  'chrome.hud': Hud,
  'nav.icon': NavFruit,
  'record.button': RecordFace,
  'record.idle.companion': SodaGlass,
  'record.processing': Lollipop,
  'icon.mic': ({ size }) => <SodaBottle size={size} />,
  'icon.momentType': momentIcon(momentSigns, roundPen(1.8)),
  'player.toggle': PlaybackGlyph,
  'player.rail': CandyRail,
  'summary.icon': (section) => <SummaryIconBox {...section} signs={summarySigns} pen={roundPen(1.9)} />,
  'profile.radar.path': (path) => <RadarPath {...path} look={radarLook} />,
  'profile.radar.marker': RadarMarker,
  'chat.assistant.avatar': CandyFace,
  'auth.companion': CandyDispenser,
  'empty.generic': ({ size = 96 }) => <CandyPicture size={size} />,
  'empty.timeline': CandyPicture,
  'empty.chat': CandyPicture,
  'empty.profile': CandyPicture,
  'brand.mark': ({ size }) => (
    <span className="pv-figure fz-figure--melon">
      <WrappedCandy size={size} />
    </span>
  ),
};
