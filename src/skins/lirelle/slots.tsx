// A salon of the turn of the century: gold stems that swing out like a whip, leaves in indigo ink, a rosette as the seal.
import { useId, type ReactNode } from 'react';
import { PlaybackGlyph } from '../../core/ui/PlaybackGlyph';
import type { SkinSlotProps, SkinSlotSet } from '../../core/ui/SkinSlot';
import { colour, Drawing, roundPen } from '../kit/Drawing';
import { momentIcon } from '../kit/momentIcon';
import { outlines } from '../kit/outlines';
import { RadarPath } from '../kit/RadarPath';
import { ProgressStroke, Rail } from '../kit/Rail';
import { DayStatus } from '../kit/StatusDisplay';
import { SummaryIconBox } from '../kit/SummaryIconBox';

const ink = colour('lr-ink');
const gold = colour('lr-gold');
const accent = colour('pv-accent');
const panel = colour('pv-panel');

const signs = outlines('round');
const fine = { strokeWidth: 1.3 };
const sixths = [0, 60, 120, 180, 240, 300];

const twoSpeeches = (
  <>
    <path d="M5.5 4h8.6a2.5 2.5 0 0 1 2.5 2.5v3.6a2.5 2.5 0 0 1-2.5 2.5H9.4L5.8 16v-3.4h-.3A2.5 2.5 0 0 1 3 10.1V6.5A2.5 2.5 0 0 1 5.5 4Z" />
    <path
      d="M19 9.5a2.4 2.4 0 0 1 2 2.4v3.3a2.4 2.4 0 0 1-2.3 2.4V21l-3.4-3.4h-3.5a2.4 2.4 0 0 1-1.9-.9"
      {...fine}
    />
  </>
);

const navSigns = {
  record: signs.microphone,
  timeline: (
    <>
      <path d="M5 5.5a2 2 0 0 1 2-2h10a2 2 0 0 1 2 2v8.2c0 3.9-2.4 6.8-6.2 6.8H7a2 2 0 0 1-2-2Z" />
      <path d="M12.8 20.5c2-.9 2.2-2.6 1.7-4.8 2 .6 3.6.2 4.5-2M8.5 7.5h7M8.5 11h7M8.5 14.5h3" {...fine} />
    </>
  ),
  chat: twoSpeeches,
  profile: signs.person,
};

const momentSigns = {
  conversation: twoSpeeches,
  note: (
    <>
      {signs.page}
      <path d="M9 12.5h6M9 16h4" {...fine} />
    </>
  ),
  image: (
    <>
      <rect x="3.5" y="4.5" width="17" height="15" rx="3" />
      <path d="m4.5 17 4.8-5 3.5 3.4 2.6-2.4 4.2 4" {...fine} />
      <circle cx="15.8" cy="8.8" r="1.6" {...fine} />
    </>
  ),
  file: signs.page,
  link: signs.chain,
  feed: signs.broadcast,
  reflection: (
    <>
      <path d="M19.5 14.8A8.3 8.3 0 1 1 10.3 4a6.7 6.7 0 0 0 9.2 10.8Z" />
      <path d="M17.5 3.5c.3 2 1 2.7 3 3-2 .3-2.7 1-3 3-.3-2-1-2.7-3-3 2-.3 2.7-1 3-3Z" {...fine} />
    </>
  ),
};

const summarySigns = {
  todo: signs.check,
  decisions: (
    <>
      <circle cx="12" cy="12" r="8.5" />
      <path d="M12 7.5v9M7.5 12h9" {...fine} />
    </>
  ),
  meeting_overview: (
    <>
      {signs.page}
      <path d="M8.8 10.5h3.5M8.8 13.5h6.4M8.8 16.5h6.4" {...fine} />
    </>
  ),
  questions: signs.question,
  knowledge_points: (
    <path d="M12 7C9.6 5 6.5 4.6 3.5 5v13.5c3-.4 6.1 0 8.5 2 2.4-2 5.5-2.4 8.5-2V5c-3-.4-6.1 0-8.5 2Zm0 0v13.5" />
  ),
  examples: (
    <>
      <path d="M6.5 16.5C3.5 9.5 9 4 19.5 4c.6 10.5-5.5 16-13 12.5Z" />
      <path d="M3.5 20.5C7 17 10.5 12.5 14.5 9" {...fine} />
    </>
  ),
  risks_issues: signs.exclamation,
  conflicts: signs.cross,
  timeline: (
    <>
      <path d="M12 2.5v2M12 8.5v1.5M12 14v1.5M12 19.5v2" {...fine} />
      {[6.5, 12, 17.5].map((y) => (
        <circle key={y} cx="12" cy={y} r="2" strokeWidth="1.4" />
      ))}
    </>
  ),
  quotes: <g strokeWidth="1.5">{signs.quotes}</g>,
  speakers: (
    <>
      <circle cx="8.5" cy="8" r="3.5" />
      <circle cx="17" cy="9.5" r="2.5" />
      <path d="M2.5 19.5c.4-4 2.5-5.8 6-5.8s5.6 1.8 6 5.8M16.5 14.8c2.9-.2 4.6 1.3 5 4.2" strokeWidth="1.4" />
    </>
  ),
  full_content: (
    <>
      <rect x="5" y="3.5" width="14" height="17" rx="3" />
      <path d="M9 9.5h6M9 13.5h6" {...fine} />
    </>
  ),
};

/** The skin's seal, 32 units wide. */
function Rosette({ petals }: { petals: number }) {
  return (
    <>
      {Array.from({ length: petals }, (_, petal) => (
        <ellipse
          key={petal}
          cx="16"
          cy="8.6"
          rx="3.1"
          ry="6.2"
          stroke="currentColor"
          strokeWidth="1.3"
          transform={`rotate(${(petal * 360) / petals} 16 16)`}
        />
      ))}
      <circle cx="16" cy="16" r="2.6" fill="currentColor" />
    </>
  );
}

function Seal({ size = 32, petals = 8 }: { size?: number; petals?: number }) {
  return (
    <Drawing grid={32} size={size}>
      <Rosette petals={petals} />
    </Drawing>
  );
}

function Hud() {
  return (
    <DayStatus className="pv-lr-hud" signs={{ light: '☼', dark: '✦' }} mark={<Seal size={16} petals={6} />} />
  );
}

function Ambience() {
  return (
    <div className="pv-ambience pv-lr-amb" aria-hidden="true">
      <i className="is-crown" />
      <i className="is-vine-l" />
      <i className="is-vine-r" />
      <i className="is-seal" />
    </div>
  );
}

/** Open, two curls spring from its head. */
function Microphone({ size = 24, open = false }: { size?: number; open?: boolean }) {
  return (
    <Drawing grid={24} size={size} {...roundPen(1.7)}>
      {signs.microphone}
      <path d="M12 5.5v6" strokeWidth="1.1" strokeOpacity="0.6" />
      {open && (
        <path
          d="M7 7.5C6.8 4.5 4.5 2.8 2.8 4s-.4 3.4 1 2.6M17 7.5c.2-3 2.5-4.7 4.2-3.5s.4 3.4-1 2.6"
          {...fine}
        />
      )}
    </Drawing>
  );
}

function RecordFace({ state }: SkinSlotProps['record.button']) {
  return (
    <span className="pv-ic">
      {state === 'recording' ? (
        <Drawing grid={24} size={36} {...roundPen(2)}>
          <rect x="7" y="7" width="10" height="10" rx="2" fill="currentColor" />
          <path d="M12 2v2M12 20v2M2 12h2M20 12h2" strokeWidth="1.4" />
        </Drawing>
      ) : (
        <Microphone size={26} open={state === 'starting'} />
      )}
    </span>
  );
}

const petal = 'M62 127C50 117 50 105 62 95c12 10 12 22 0 32Z';

/** A stem that winds down past its own flower and rises into it from below. */
function Tendril({ state }: SkinSlotProps['record.idle.companion']) {
  return (
    <span className={`pv-figure lr-tendril ${state === 'starting' ? 'is-open' : ''}`}>
      <Drawing grid={[120, 160]}>
        <circle cx="62" cy="86" r="50" fill={colour('lr-honey', 0.16)} />
        <circle cx="62" cy="86" r="44" {...roundPen(1, gold)} strokeOpacity="0.4" />
        <circle
          cx="62"
          cy="86"
          r="50"
          {...roundPen(2.4, gold)}
          strokeOpacity="0.55"
          pathLength="48"
          strokeDasharray="0.01 0.99"
        />
        <path
          d="M34 3C14 20 12 44 36 52c26 8 62 2 70 34 7 30-8 62-34 66-13 2-18-8-10-21"
          {...roundPen(2, gold)}
        />
        <g {...roundPen(1.3, gold)}>
          <path d="M21 38C4 44 2 66 16 70c10 2 14-10 6-13-5-1-7 4-4 6" />
          <path d="M80 60c8-18 30-20 32-6 1 9-11 11-12 4 0-4 4-5 6-2" />
          <path d="M96 136c-16 16-52 24-72 12-12-8-6-22 4-19 7 3 4 11-1 9" />
        </g>
        <g {...roundPen(1.5, ink)}>
          <Leaf at="translate(36 52) rotate(-38)" />
          <Leaf at="translate(107 92) rotate(-152) scale(0.8)" />
          <g opacity="0.72">
            <Leaf at="translate(20 22) rotate(-22) scale(0.9)" />
          </g>
        </g>
        <g className="lr-tendril__bud" {...roundPen(1.5, gold)}>
          <path className="lr-tendril__petal" d={petal} />
          <path className="lr-tendril__petal" d={petal} />
          <path className="lr-tendril__petal" d={petal} />
          <circle cx="62" cy="128" r="3" fill={gold} stroke="none" />
        </g>
      </Drawing>
    </span>
  );
}

/** From its stalk at 0 0 to the right. */
function Leaf({ at }: { at: string }) {
  return (
    <path
      d="M0 0C6-11 20-14 34-6 26 5 11 8 0 0c10 0 18-2 25-4.5"
      fill={colour('lr-sage', 0.34)}
      transform={at}
    />
  );
}

function Wreath({ size = 96 }: SkinSlotProps['record.processing']) {
  return (
    <span className="pv-figure lr-wreath">
      <Drawing grid={96} size={size}>
        <g className="lr-wreath__ring">
          <circle
            cx="48"
            cy="48"
            r="44"
            {...roundPen(2.4, gold)}
            pathLength="36"
            strokeDasharray="0.01 0.99"
          />
          <circle cx="48" cy="48" r="26" {...roundPen(1, gold)} strokeOpacity="0.7" />
          {sixths.map((turn) => (
            <path
              key={turn}
              d="M36 15c5-9 16-11 26-4-6 8-17 10-26 4 8 0 14-1 19-3"
              transform={`rotate(${turn} 48 48)`}
              fill={panel}
              {...roundPen(1.5, ink)}
            />
          ))}
        </g>
        <circle cx="48" cy="48" r="4" fill={gold} />
      </Drawing>
    </span>
  );
}

const flourish = (
  <>
    <path d="M24 174c2-22 4-40 20-48 14-7 24 4 18 13-5 7-15 2-11-5" />
    <path d="M25 160c8-10 22-14 34-6 8 6 4 15-3 14-5-1-5-7-1-8M30 143c-8-6-9-16-4-25 8 6 10 15 6 22" />
  </>
);

const pane = 'M23 173c5-30 2-46-6-68A58 58 0 1 1 123 105c-8 22-11 38-6 68Z';
/** From the flower in its middle outwards, past the edge of the pane. */
const ray = 'M70 85 52-37h36Z';
const twelfths = Array.from({ length: 12 }, (_, index) => 30 * index);

/** A window of coloured glass: a flower rises like the sun over a garden. */
function Arch({ size = 140 }: SkinSlotProps['auth.companion']) {
  const clip = useId();
  return (
    <Drawing grid={[140, 182]} size={size} color={gold}>
      <clipPath id={clip}>
        <path d={pane} />
      </clipPath>
      <path
        d="M14 179c8-34 4-50-5-72A66 66 0 1 1 131 107c-9 22-13 38-5 72Z"
        fill={panel}
        {...roundPen(2.2, gold)}
      />
      <g clipPath={`url(#${clip})`} {...roundPen(0.9, gold)}>
        <path d="M0 0h140v182H0Z" fill={colour('lr-iris', 0.2)} stroke="none" />
        {twelfths.map((turn) => (
          <path key={turn} d={ray} fill={colour('lr-honey', 0.3)} transform={`rotate(${turn} 70 85)`} />
        ))}
        <circle cx="70" cy="85" r="36" fill={panel} />
        <circle cx="70" cy="85" r="36" fill={colour('lr-rose', 0.2)} />
        <path d="M0 136c30-18 48-8 70-2s44 12 70-4v52H0Z" fill={panel} />
        <path d="M0 136c30-18 48-8 70-2s44 12 70-4v52H0Z" fill={colour('lr-sage', 0.4)} />
      </g>
      <path d={pane} {...roundPen(1.1, gold)} />
      <g transform="translate(43 58) scale(1.7)">
        <Rosette petals={8} />
      </g>
      <g {...roundPen(1.5, ink)} strokeOpacity="0.7">
        {flourish}
        <g transform="matrix(-1 0 0 1 140 0)">{flourish}</g>
      </g>
    </Drawing>
  );
}

/** A picture in a gold frame, with a curl of ink in each corner. */
function framed(picture: ReactNode) {
  return function Framed({ size = 108 }: SkinSlotProps['empty.generic']) {
    return (
      <span className="pv-figure lr-figure">
        <Drawing grid={104} size={size}>
          <rect x="5" y="5" width="94" height="94" rx="12" {...roundPen(2, gold)} />
          <rect
            x="10"
            y="10"
            width="84"
            height="84"
            rx="8"
            fill={colour('lr-sage', 0.2)}
            {...roundPen(0.9, gold)}
            strokeOpacity="0.7"
          />
          <circle cx="52" cy="52" r="29" fill={panel} />
          <circle cx="52" cy="52" r="29" fill={colour('lr-honey', 0.26)} {...roundPen(0.9, gold)} />
          <g {...roundPen(1.5, ink)} strokeOpacity="0.7">
            {[0, 90, 180, 270].map((turn) => (
              <path
                key={turn}
                d="M15 36c0-12 8-21 21-21M15 36c1-8 10-10 11-3 0 4-5 4-5 1M36 15c-8 1-10 10-3 11 4 0 4-5 1-5"
                transform={`rotate(${turn} 52 52)`}
              />
            ))}
          </g>
          <g {...roundPen(2, ink)} strokeOpacity="0.6">
            {picture}
          </g>
        </Drawing>
      </span>
    );
  };
}

const Lines = framed(<path d="M35 43c10-4 18 4 34 0M35 53c10-4 18 4 34 0M35 63c8-4 12 3 20 0" />);

function RadarMarker({ x, y, selected }: SkinSlotProps['profile.radar.marker']) {
  if (!selected)
    return <circle cx={x} cy={y} r="2.8" fill={panel} stroke={ink} strokeWidth="1.4" strokeOpacity="0.5" />;
  return (
    <>
      <circle cx={x} cy={y} r="4.4" fill={gold} stroke={gold} strokeWidth="1.4" />
      <circle cx={x} cy={y} r="1.6" fill={panel} />
    </>
  );
}

const radarLook = {
  outerRing: { fill: panel, stroke: gold, strokeWidth: 1.6, strokeOpacity: 0.8, strokeLinejoin: 'round' },
  innerRing: { fill: 'none', stroke: gold, strokeWidth: 0.9, strokeOpacity: 0.32, strokeLinejoin: 'round' },
  data: { fill: accent, fillOpacity: 0.2, stroke: accent, strokeWidth: 1.8, strokeLinejoin: 'round' },
} as const;

const wavering = 'M2 9.4c21-2.4 43 2.4 64 0s43-2.4 64 0 43 2.4 64 0 43-2.4 64 0';

export const slots: Required<SkinSlotSet> = {
  'chrome.ambience': Ambience,
  'chrome.hud': Hud,
  'nav.icon': ({ item, active, variant }) => (
    <span className={`pv-figure lr-nav-glyph ${active ? 'is-active' : ''}`}>
      <Drawing grid={24} size={variant === 'mobile' ? 19 : 20} {...roundPen(1.7)}>
        {navSigns[item]}
      </Drawing>
    </span>
  ),
  'record.button': RecordFace,
  'record.idle.companion': Tendril,
  'record.processing': Wreath,
  'icon.mic': ({ size }) => <Microphone size={size} />,
  'icon.momentType': momentIcon(momentSigns, roundPen(1.7)),
  'player.toggle': PlaybackGlyph,
  'player.rail': ({ progress }) => (
    <Rail progress={progress}>
      {(played) => (
        <>
          <path d={wavering} stroke={ink} strokeOpacity="0.28" strokeWidth="2" />
          <ProgressStroke d={wavering} played={played} stroke={gold} strokeWidth="3" />
          <path d={`M${2 + 256 * played} 7.8v3.2`} stroke={gold} strokeWidth="6.8" />
        </>
      )}
    </Rail>
  ),
  'summary.icon': (section) => <SummaryIconBox {...section} signs={summarySigns} pen={roundPen(1.8)} />,
  'profile.radar.path': (path) => <RadarPath {...path} look={radarLook} />,
  'profile.radar.marker': RadarMarker,
  'chat.assistant.avatar': ({ size = 28, speaking = false }) => (
    <span className={`pv-figure lr-figure--gold ${speaking ? 'lr-spin' : ''}`}>
      <Seal size={size} petals={6} />
    </span>
  ),
  'auth.companion': Arch,
  'empty.generic': Lines,
  'empty.timeline': Lines,
  'empty.chat': framed(
    <path d="M38 36h28a5 5 0 0 1 5 5v16a5 5 0 0 1-5 5H54l-9 8v-8h-7a5 5 0 0 1-5-5V41a5 5 0 0 1 5-5Z" />,
  ),
  'empty.profile': framed(
    <path d="M52 34a9 9 0 1 1 0 18 9 9 0 0 1 0-18ZM34 71c1-10 8-15 18-15s17 5 18 15" />,
  ),
  'brand.mark': ({ size }) => (
    <span className="pv-figure lr-figure--gold">
      <Seal size={size} />
    </span>
  ),
};
