// A ginger cat keeps you company, and everything else looks like a toy that he has pressed.
import { AudioLines, MessagesSquare, NotebookTabs, UserRound } from 'lucide-react';
import { BrandFavicon } from '../../core/ui/BrandMark';
import type { SkinSlotProps, SkinSlotSet } from '../../core/ui/SkinSlot';
import { colour, Drawing, roundPen } from '../kit/Drawing';
import { momentIcon } from '../kit/momentIcon';
import { RadarPath } from '../kit/RadarPath';
import { Rail } from '../kit/Rail';
import { StatusDate, StatusDisplay } from '../kit/StatusDisplay';
import { SummaryIconBox } from '../kit/SummaryIconBox';
import { roundedPath, tailUntil } from './curves';
import { Mascot, mascotPixelSize } from './Mascot';
import { Paw, pawAt } from './Paw';
import { microphone, momentSigns, summarySigns } from './signs';

const accent = colour('pv-accent');
const darkAccent = colour('pv-accent-dark');

const navIcons = { record: AudioLines, timeline: NotebookTabs, chat: MessagesSquare, profile: UserRound };

function NavTile({ item, active, variant }: SkinSlotProps['nav.icon']) {
  const Icon = navIcons[item];
  return (
    <span className={`pumko-tile is-${item} is-${variant} ${active ? 'is-active' : ''}`} aria-hidden="true">
      <Icon size={variant === 'mobile' ? 16 : 18} />
    </span>
  );
}

/** Larger than other signs: it is what one looks for, and smaller still in the live view. */
function RecordFace({ state }: SkinSlotProps['record.button']) {
  return (
    <span className="pv-ic">
      {state === 'recording' ? (
        <span className="pv-stop-glyph" />
      ) : (
        <Drawing grid={24} size={42}>
          <Paw opacity={state === 'idle' ? 0.88 : 1} />
        </Drawing>
      )}
    </span>
  );
}

function PlayerFace({ playing }: SkinSlotProps['player.toggle']) {
  return (
    <Drawing grid={24} size={30}>
      <Paw />
      <path
        d={playing ? 'M10.2 14.2v3.8M13.8 14.2v3.8' : 'm10.6 13.7 4.2 2.4-4.2 2.4Z'}
        fill={accent}
        {...roundPen(playing ? 2 : 1, accent)}
      />
    </Drawing>
  );
}

/** The part that was played is a line as far as the paw, not a dash: dashes go wrong when a drawing is stretched. */
function TailRail({ progress }: SkinSlotProps['player.rail']) {
  const played = tailUntil(progress);
  const [x, y] = played.at(-1)!;
  const fur = { strokeWidth: 6, strokeLinejoin: 'round' } as const;
  return (
    <>
      <Rail progress={progress}>
        {() => (
          <>
            <polyline points={wholeTail} stroke={colour('pv-line')} {...fur} />
            {played.length > 1 && <polyline points={played.join(' ')} stroke={accent} {...fur} />}
          </>
        )}
      </Rail>
      <span className="pumko-knob" style={{ left: `${x / 2.6}%`, top: `${y / 0.18}%` }}>
        <Drawing grid={24} size={18} color={darkAccent}>
          <Paw />
        </Drawing>
      </span>
    </>
  );
}

const wholeTail = tailUntil(1).join(' ');

const ring = {
  stroke: colour('pv-line-strong', 0.55),
  strokeDasharray: '2.5 3.5',
  strokeLinecap: 'round',
} as const;
const radarLook = {
  outerRing: { ...ring, fill: colour('pv-surface', 0.3) },
  innerRing: { ...ring, fill: 'none' },
  data: {
    fill: colour('pv-accent', 0.3),
    stroke: colour('pv-accent-dark', 0.8),
    strokeWidth: 2.2,
    strokeLinejoin: 'round',
  },
} as const;

function RadarMarker({ x, y, selected }: SkinSlotProps['profile.radar.marker']) {
  return selected ? (
    <Paw transform={pawAt(x, y, 1.05)} fill={darkAccent} />
  ) : (
    <Paw transform={pawAt(x, y, 0.8)} fill={accent} stroke={colour('brand-700', 0.5)} />
  );
}

function TalkingMascot({ size = 40 }: SkinSlotProps['chat.assistant.avatar']) {
  const pixels = mascotPixelSize(size);
  return (
    <span
      className="pumko-portrait"
      style={{ width: pixels, height: pixels }}
      role="img"
      aria-label="Parlevo 橘猫正在说话"
    >
      <Mascot size={pixels * 1.5} breathing />
    </span>
  );
}

const SleepingCat = ({ size = 120 }: { size?: number }) => <Mascot pose="sleeping" size={size} />;

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': () => <div className="pv-ambience pumko-glow" aria-hidden="true" />,
  'chrome.hud': () => (
    <StatusDisplay className="pumko-hud">
      <Drawing grid={24} size={12} color={accent}>
        <Paw />
      </Drawing>
      <StatusDate />
    </StatusDisplay>
  ),
  'nav.icon': NavTile,
  'record.button': RecordFace,
  'record.idle.companion': ({ state }) =>
    state === 'idle' ? <Mascot size="lg" fluid breathing /> : <Mascot pose="listening" size="lg" fluid />,
  'record.processing': ({ size = 96 }) => <Mascot size={size} breathing />,
  'icon.mic': ({ size = 24 }) => (
    <Drawing grid={24} size={size} {...roundPen(2)}>
      {microphone}
    </Drawing>
  ),
  'icon.momentType': momentIcon(momentSigns, roundPen(2)),
  'player.toggle': PlayerFace,
  'player.rail': TailRail,
  'summary.icon': (section) => (
    <SummaryIconBox {...section} signs={summarySigns} pen={{ size: 19, ...roundPen(1.8) }} />
  ),
  'profile.radar.path': (path) => (
    <RadarPath
      {...path}
      look={radarLook}
      ringPath={(points) => roundedPath(points, 0.42)}
      dataPath={(points) => roundedPath(points, 0.5)}
    />
  ),
  'profile.radar.marker': RadarMarker,
  'chat.assistant.avatar': TalkingMascot,
  'auth.companion': ({ size = 180 }) => <Mascot size={size} breathing eager />,
  'empty.generic': ({ size = 96 }) => <SleepingCat size={size} />,
  'empty.timeline': SleepingCat,
  'empty.chat': ({ size = 120 }) => <Mascot size={size} />,
  'empty.profile': SleepingCat,
  'brand.mark': ({ size = 32 }) => <BrandFavicon size={size} />,
};
