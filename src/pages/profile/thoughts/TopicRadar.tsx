// What the user keeps returning to: each topic an axis, and a button that shows its thoughts.
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import type { ThoughtTopicRecord } from '../../../api/records/profile';
import { SkinSlot, type RadarPoint } from '../../../core/ui/SkinSlot';
import { labelAnchor, pointsOf, radarAxes, radarLabel, radarPoint, radarRing, type RadarAxis } from './radar';

/**
 * Fractions of the full radius, from the outside in: SVG paints later shapes on top, so a smaller
 * ring is never covered by a larger one.
 */
const rings = [1, 0.75, 0.5, 0.25];

interface TopicRadarProps {
  topics: readonly ThoughtTopicRecord[];
  selectedTopic?: string;
  onSelectTopic: (name: string) => void;
}

/**
 * Turns topics into axes and draws them in layers: web, data area, topic buttons, hub. Later
 * layers lie on top, so the buttons receive clicks above the area.
 */
export function TopicRadar({ topics, selectedTopic, onSelectTopic }: TopicRadarProps) {
  const { t } = useTranslation();
  const axes = radarAxes(topics);
  // An axis may have no topic. The check keeps it from counting as selected, and keeps its missing
  // name from being read.
  const isSelected = ({ topic }: RadarAxis) => topic !== undefined && topic.name === selectedTopic;
  const summary = axes
    .flatMap(({ topic, score }) => (topic ? [t('profile.radarAxis', { name: topic.name, score })] : []))
    .join(t('profile.radarSeparator'));

  // The drawing is centred on 160, 160. Shifting it by 50 puts that at 210, the middle of the 420
  // wide view box, and leaves space for labels at the sides.
  return (
    <svg
      className="pv-radar"
      viewBox="0 0 420 320"
      role="group"
      aria-label={t('profile.radarAria', { summary })}
    >
      <g transform="translate(50 0)">
        <RadarWeb selectedAxis={axes.findIndex(isSelected)} />
        <RadarData points={axes.map(({ score }, axis) => radarPoint(axis, score / 100))} />
        {axes.map(
          (axis, index) =>
            axis.topic && (
              <TopicAxis
                key={index}
                index={index}
                topic={axis.topic}
                score={axis.score}
                selected={isSelected(axis)}
                onSelect={onSelectTopic}
              />
            ),
        )}
        <circle className="pv-radar__hub" cx={160} cy={160} r={3} />
      </g>
    </svg>
  );
}

/** The rings and spokes. */
export function RadarWeb({ selectedAxis = -1 }: { selectedAxis?: number }) {
  // With nothing selected the index is -1, from findIndex or the default, and matches no spoke.
  // The corners of the full ring serve as the outer ends of the spokes.
  return (
    <>
      {rings.map((fraction) => {
        const points = radarRing(fraction);
        const outermost = fraction === 1;
        return (
          <SkinSlot
            key={fraction}
            name="profile.radar.path"
            points={points}
            kind="ring"
            outermost={outermost}
            fallback={
              <polygon
                className={`pv-radar__ring ${outermost ? 'pv-radar__ring--outer' : ''}`}
                points={pointsOf(points)}
              />
            }
          />
        );
      })}
      {radarRing(1).map(([x, y], axis) => (
        <line
          key={axis}
          className={`pv-radar__spoke ${axis === selectedAxis ? 'is-selected' : ''}`}
          x1={160}
          y1={160}
          x2={x.toFixed(2)}
          y2={y.toFixed(2)}
        />
      ))}
    </>
  );
}

function RadarData({ points }: { points: readonly RadarPoint[] }) {
  // Ids are shared by the whole page, so each radar needs its own for its gradient; a fixed one
  // could point to another radar's.
  const fill = useId();
  return (
    <SkinSlot
      name="profile.radar.path"
      points={points}
      kind="data"
      fallback={
        <>
          <linearGradient id={fill} x1="0" y1="0" x2="1" y2="1">
            <stop className="pv-radar__fill-start" />
            <stop className="pv-radar__fill-end" offset="1" />
          </linearGradient>
          <polygon className="pv-radar__area" points={pointsOf(points)} fill={`url(#${fill})`} />
        </>
      }
    />
  );
}

interface TopicAxisProps {
  index: number;
  topic: ThoughtTopicRecord;
  score: number;
  selected: boolean;
  onSelect: (name: string) => void;
}

/**
 * One topic as a button made of SVG shapes. A group has no button behaviour of its own, so role,
 * tabIndex and key handling are all given here.
 */
function TopicAxis({ index, topic, score, selected, onSelect }: TopicAxisProps) {
  const { t } = useTranslation();
  // Scores run on a scale where 100 reaches the outer ring: 80 lies at 0.8 of the radius.
  const [x, y] = radarPoint(index, score / 100);
  // Outside the outer ring, so the label stays clear of the point even at a full score.
  const [labelX, labelY] = radarPoint(index, 1.27);
  const state = selected ? 'is-selected' : '';
  // The area that reacts to the pointer, from the centre out past the label. It spans half a step
  // to each side: axis 2 covers 1.5 to 2.5, so neighbours meet without overlapping.
  const wedge = [radarPoint(index, 0), ...[-0.5, 0, 0.5].map((step) => radarPoint(index + step, 1.42))];
  return (
    <g
      className="pv-radar__axis"
      role="button"
      tabIndex={0}
      aria-pressed={selected}
      aria-label={t('profile.radarPoint', {
        name: topic.name,
        score,
        n: topic.mention_count,
        count: topic.mention_count,
      })}
      onClick={() => onSelect(topic.name)}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' && event.key !== ' ') return;
        // Otherwise Space would also scroll the page.
        event.preventDefault();
        onSelect(topic.name);
      }}
    >
      <title>{topic.name}</title>
      <g className="pv-radar__reach">
        <polygon points={pointsOf(wedge)} />
        <circle cx={x} cy={y} r={18} />
        <circle cx={labelX} cy={labelY} r={18} />
      </g>
      <circle className="pv-radar__focus" cx={x} cy={y} r={13} />
      <SkinSlot
        name="profile.radar.marker"
        x={x}
        y={y}
        selected={selected}
        fallback={<circle className={`pv-radar__point ${state}`} cx={x} cy={y} r={selected ? 7 : 3.5} />}
      />
      <text
        className={`pv-radar__label ${state}`}
        x={labelX}
        y={labelY}
        textAnchor={labelAnchor(index)}
        dominantBaseline="central"
      >
        {radarLabel(topic.name)}
      </text>
    </g>
  );
}
