// A farm game: everything is a picture of large pixels, in wood, paper, grass and fruit.
import { MoonStar, Sprout, Sun } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { currentLocale } from '../../core/language/i18n';
import { dateFormatter } from '../../core/time/zones';
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import { useSkin, type SkinSlotProps, type SkinSlotSet } from '../../core/ui/SkinSlot';
import { closedPolylinePath, RadarPath } from '../kit/RadarPath';
import { Rail } from '../kit/Rail';
import { StatusDate } from '../kit/StatusDisplay';
import { bud, emptySign, mark, ripe, seed, signpost, stop, tomato, wateringCan } from './figures';
import { microphone, momentSigns, navSigns, summarySigns } from './signs';
import { Pixels } from './Sprite';

function Ambience() {
  return (
    <div className="pv-ambience pixfarm-world" aria-hidden="true">
      <i className="pixfarm-turf" />
      <i className="pixfarm-horizon" />
    </div>
  );
}

function Hud() {
  const { appearance } = useSkin();
  // For the new words when the language changes.
  useTranslation();
  const Sky = appearance === 'dark' ? MoonStar : Sun;
  return (
    <aside className="pixfarm-hud" aria-label="Parlevo Pixel Farm">
      <span className="pixfarm-hud__brand">
        <Sprout size={18} aria-hidden="true" />
        <strong>PARLEVO</strong>
        <small>PIXEL FARM</small>
      </span>
      <span>
        <strong>
          <StatusDate />
        </strong>
        <small>{weekday()}</small>
      </span>
      <span className="pixfarm-hud__sky">
        <Sky size={24} aria-hidden="true" />
      </span>
    </aside>
  );
}

function weekday(): string {
  return dateFormatter(currentLocale(), { weekday: 'short' }).format(new Date());
}

function RecordFace({ state }: SkinSlotProps['record.button']) {
  return (
    <span className={`pv-figure ${state === 'idle' ? '' : 'pixfarm-hop'}`}>
      <Pixels of={state === 'recording' ? stop : tomato} size={56} />
    </span>
  );
}

function Knob({ played }: { played: number }) {
  const end = Math.round(played * 260);
  return (
    <>
      <path d="M0 4h260v2H0zM0 12h260v2H0z" fill="var(--pixfarm-wood-dark)" />
      <path d="M0 6h260v6H0z" fill="var(--pixfarm-paper)" />
      <path d={`M0 6h${end}v6H0z`} fill="var(--pixfarm-gold)" />
      <path d={`M${end} 2v14`} stroke="var(--pixfarm-wood-mid)" strokeWidth="6" strokeLinecap="butt" />
    </>
  );
}

const radarLook = {
  outerRing: { fill: 'var(--pixfarm-paper)', stroke: 'var(--pixfarm-wood-dark)', strokeWidth: 3 },
  innerRing: { fill: 'none', stroke: 'var(--pixfarm-wood-mid)', strokeWidth: 1.5, strokeOpacity: 0.45 },
  data: {
    fill: 'var(--pixfarm-grass)',
    fillOpacity: 0.42,
    stroke: 'var(--pixfarm-grass-dark)',
    strokeWidth: 3,
  },
};

function RadarMarker({ x, y, selected }: SkinSlotProps['profile.radar.marker']) {
  const side = selected ? 8 : 6;
  return (
    <rect
      x={Math.round(x) - side / 2}
      y={Math.round(y) - side / 2}
      width={side}
      height={side}
      fill={selected ? 'var(--pixfarm-berry)' : 'var(--pixfarm-paper)'}
      stroke="var(--pixfarm-wood-dark)"
      strokeWidth="2"
      shapeRendering="crispEdges"
    />
  );
}

function EmptySign({ size = 96 }: SkinSlotProps['empty.generic']) {
  return <Pixels of={emptySign} size={size} />;
}

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': Ambience,
  'chrome.hud': Hud,
  'nav.icon': ({ item }) => <Pixels of={navSigns[item]} size={20} />,
  'record.button': RecordFace,
  'record.idle.companion': ({ state }) => (
    <span className="pv-figure pixfarm-planter">
      <Pixels of={state === 'starting' ? ripe : bud} />
    </span>
  ),
  'record.processing': ({ size = 96 }) => <Pixels of={wateringCan} size={size} />,
  'icon.mic': ({ size = 24 }) => <Pixels of={microphone} size={size} />,
  'icon.momentType': ({ kind, size = 14 }) => <Pixels of={momentSigns[kind]} size={size} />,
  'player.toggle': PlaybackGlyph,
  'player.rail': ({ progress }) => <Rail progress={progress}>{(played) => <Knob played={played} />}</Rail>,
  'summary.icon': ({ kind, tone, children }) => (
    <span className={`pv-summary-icon ${tone}`} aria-hidden="true">
      {kind in summarySigns ? (
        <Pixels of={summarySigns[kind as keyof typeof summarySigns]} size={15} />
      ) : (
        children
      )}
    </span>
  ),
  'profile.radar.path': (path) => (
    <g shapeRendering="crispEdges" strokeLinejoin="miter">
      <RadarPath {...path} look={radarLook} ringPath={(points) => closedPolylinePath(points, 0)} />
    </g>
  ),
  'profile.radar.marker': RadarMarker,
  'chat.assistant.avatar': ({ size = 28 }) => <Pixels of={seed} size={size} />,
  'auth.companion': ({ size = 140 }) => <Pixels of={signpost} size={size} />,
  'empty.generic': EmptySign,
  'empty.timeline': EmptySign,
  'empty.chat': EmptySign,
  'empty.profile': EmptySign,
  'brand.mark': ({ size = 32 }) => <Pixels of={mark} size={size} />,
};
