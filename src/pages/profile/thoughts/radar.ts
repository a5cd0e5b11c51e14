// The topics on the user's mind as a figure with six corners, in a drawing of 420 by 320 units.
import type { ThoughtTopicRecord } from '../../../api/records/profile';
import type { RadarPoint } from '../../../core/ui/SkinSlot';
import { comparableName } from '../../../core/util/text';

/** A point or a line has no shape. */
const fewestTopics = 2;
const axisCount = 6;
/** What the service calls thoughts that fit under no topic. */
const remainder = '其他';

const centre = 160;
const radius = 102;

export function radarTopicsOf(topics: readonly ThoughtTopicRecord[]): ThoughtTopicRecord[] {
  const named = topics.filter(
    ({ name, mention_count }) => mention_count > 0 && comparableName(name) !== remainder,
  );
  return named.length < fewestTopics ? [] : named.slice(0, axisCount);
}

export interface RadarAxis {
  /** None where there is no sixth topic, or fifth. */
  topic?: ThoughtTopicRecord;
  /** 0 to 100. */
  score: number;
}

export function radarAxes(topics: readonly ThoughtTopicRecord[]): RadarAxis[] {
  return Array.from({ length: axisCount }, (_, axis) => {
    const topic = topics[axis];
    return { topic, score: Math.min(100, Math.max(0, Math.round(topic?.score ?? 0))) };
  });
}

/** The first axis points up, the others follow clockwise. */
function radarAngle(axis: number): number {
  return (axis / axisCount) * 2 * Math.PI - Math.PI / 2;
}

/** @param fraction 0 is the centre, 1 the outermost ring */
export function radarPoint(axis: number, fraction: number): RadarPoint {
  const angle = radarAngle(axis);
  return [centre + Math.cos(angle) * radius * fraction, centre + Math.sin(angle) * radius * fraction];
}

export function radarRing(fraction: number): RadarPoint[] {
  return Array.from({ length: axisCount }, (_, axis) => radarPoint(axis, fraction));
}

/** Labels grow away from the figure. */
export function labelAnchor(axis: number): 'start' | 'middle' | 'end' {
  const side = Math.cos(radarAngle(axis));
  return side > 0.35 ? 'start' : side < -0.35 ? 'end' : 'middle';
}

const longestLabel = 7;

export function radarLabel(name: string): string {
  const characters = Array.from(name.trim());
  return characters.length <= longestLabel
    ? characters.join('')
    : `${characters.slice(0, longestLabel - 1).join('')}…`;
}

/** For the attributes of a shape. */
export function pointsOf(points: readonly RadarPoint[]): string {
  return points.map((point) => point.map((value) => value.toFixed(2)).join(',')).join(' ');
}
