// Compositions of red, yellow, blue and white panes between black rules.
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import type { SkinSlotProps, SkinSlotSet } from '../../core/ui/SkinSlot';
import { colour, Drawing } from '../kit/Drawing';
import { RadarPath } from '../kit/RadarPath';
import { Rail } from '../kit/Rail';
import { StatusDate, StatusDisplay } from '../kit/StatusDisplay';
import { SummaryIconBox } from '../kit/SummaryIconBox';
import { Blocks, type Composition } from './Blocks';
import { microphone, momentSigns, navSigns, summarySigns } from './signs';

const black = colour('pv-line');
const white = colour('pv-panel');

/** Panes that blink one after the other. */
function Beat({ panes }: { panes: readonly Composition[] }) {
  return panes.map((pane, index) => (
    <g key={index} className="hl-beat">
      <Blocks {...pane} />
    </g>
  ));
}

const recordPanes: readonly Composition[] = [
  { red: [[3, 3, 26, 26]] },
  { white: [[32, 3, 27, 26]] },
  { yellow: [[3, 32, 26, 27]] },
  { blue: [[32, 32, 27, 27]] },
];

function RecordFace({ state }: SkinSlotProps['record.button']) {
  return (
    <span className={`pv-figure ${state === 'starting' ? 'is-beating' : ''}`}>
      <Drawing grid={62} size={62}>
        <Blocks black={[[0, 0, 62, 62]]} />
        {state === 'recording' ? <Blocks red={[[3, 3, 56, 56]]} /> : <Beat panes={recordPanes} />}
      </Drawing>
    </span>
  );
}

/** Two of its panes change places when a recording begins. */
function Painting({ state }: SkinSlotProps['record.idle.companion']) {
  const starting = state === 'starting';
  return (
    <span className="pv-figure hl-painting">
      <Drawing grid={[120, 160]}>
        <Blocks
          black={[[0, 0, 120, 160]]}
          white={[
            [59, 43, 55, 18],
            [41, 67, 24, 87],
            [71, 67, 43, 30],
            [71, 103, 43, 51],
          ]}
          blue={[[59, 6, 55, 31]]}
          red={[starting ? [6, 67, 29, 87] : [6, 6, 47, 55]]}
          yellow={[starting ? [6, 6, 47, 55] : [6, 67, 29, 87]]}
        />
      </Drawing>
    </span>
  );
}

function BeatingBlocks({ size = 96 }: SkinSlotProps['record.processing']) {
  return (
    <span className="pv-figure is-beating">
      <Drawing grid={96} size={size}>
        <Blocks black={[[0, 30, 96, 36]]} />
        <Beat
          panes={[{ red: [[4, 34, 26, 28]] }, { yellow: [[34, 34, 28, 28]] }, { blue: [[66, 34, 26, 28]] }]}
        />
      </Drawing>
    </span>
  );
}

function LargePainting({ size = 140 }: SkinSlotProps['auth.companion']) {
  return (
    <Drawing grid={140} size={size}>
      <Blocks
        black={[[0, 0, 140, 140]]}
        white={[
          [92, 7, 41, 32],
          [50, 92, 35, 41],
          [92, 92, 41, 41],
        ]}
        red={[[7, 7, 78, 78]]}
        yellow={[[92, 46, 41, 39]]}
        blue={[[7, 92, 36, 41]]}
      />
    </Drawing>
  );
}

function EmptyPanel({ size = 96 }: SkinSlotProps['empty.generic']) {
  return (
    <Drawing grid={[96, 64]} size={size}>
      <Blocks
        black={[[0, 0, 96, 64]]}
        white={[
          [3, 3, 17, 24],
          [23, 3, 38, 38],
          [23, 44, 38, 17],
          [64, 28, 29, 13],
          [79, 44, 14, 17],
        ]}
        red={[[64, 3, 29, 22]]}
        yellow={[[64, 44, 12, 17]]}
        blue={[[3, 30, 17, 31]]}
      />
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
      fill={selected ? colour('pv-danger') : white}
      stroke={black}
      strokeWidth={selected ? 3 : 2}
    />
  );
}

const radarLook = {
  outerRing: { fill: white, stroke: black, strokeWidth: 3, strokeLinejoin: 'miter' },
  innerRing: { fill: 'none', stroke: black, strokeWidth: 1.4, strokeOpacity: 0.35, strokeLinejoin: 'miter' },
  data: {
    fill: colour('pv-accent'),
    fillOpacity: 0.85,
    stroke: black,
    strokeWidth: 3,
    strokeLinejoin: 'miter',
  },
} as const;

const summaryDrawings = Object.fromEntries(
  Object.entries(summarySigns).map(([kind, sign]) => [kind, <Blocks key={kind} {...sign} />]),
);

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': () => <div className="pv-ambience hl-canvas" aria-hidden="true" />,
  'chrome.hud': () => (
    <StatusDisplay className="hl-hud">
      <StatusDate />
    </StatusDisplay>
  ),
  'nav.icon': ({ item }) => (
    <Drawing grid={24} size={20}>
      <Blocks {...navSigns[item]} />
    </Drawing>
  ),
  'record.button': RecordFace,
  'record.idle.companion': Painting,
  'record.processing': BeatingBlocks,
  'icon.mic': ({ size = 24 }) => (
    <Drawing grid={24} size={size}>
      <Blocks {...microphone} />
    </Drawing>
  ),
  'icon.momentType': ({ kind, size = 14 }) => (
    <Drawing grid={24} size={size}>
      <Blocks {...momentSigns[kind]} />
    </Drawing>
  ),
  'player.toggle': PlaybackGlyph,
  'player.rail': ({ progress }) => (
    <Rail progress={progress}>
      {(played) => (
        <>
          <rect y="4" width="260" height="10" fill={white} />
          <rect y="4" width={260 * played} height="10" fill={colour('hl-action')} />
          <rect y="4" width="260" height="10" stroke={black} strokeWidth="3" />
          <path d={`M${1 + 258 * played} 0v18`} stroke={black} strokeWidth="4" strokeLinecap="butt" />
        </>
      )}
    </Rail>
  ),
  'summary.icon': (section) => <SummaryIconBox {...section} signs={summaryDrawings} pen={{ grid: 15 }} />,
  'profile.radar.path': (path) => <RadarPath {...path} look={radarLook} />,
  'profile.radar.marker': RadarMarker,
  'chat.assistant.avatar': ({ size = 28, speaking = false }) => (
    <span className={`pv-figure ${speaking ? 'is-beating' : ''}`}>
      <Drawing grid={28} size={size}>
        <Blocks black={[[0, 0, 28, 28]]} />
        <Beat panes={[{ red: [[3, 3, 22, 22]] }]} />
      </Drawing>
    </span>
  ),
  'auth.companion': LargePainting,
  'empty.generic': EmptyPanel,
  'empty.timeline': EmptyPanel,
  'empty.chat': EmptyPanel,
  'empty.profile': EmptyPanel,
  'brand.mark': ({ size = 32 }) => (
    <Drawing grid={32} size={size}>
      <Blocks
        black={[[0, 0, 32, 32]]}
        red={[[3, 3, 11.5, 10]]}
        blue={[[17.5, 3, 11.5, 10]]}
        white={[[3, 16, 11.5, 13]]}
        yellow={[[17.5, 16, 11.5, 13]]}
      />
    </Drawing>
  ),
};
