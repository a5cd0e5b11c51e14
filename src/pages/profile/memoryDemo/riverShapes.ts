// The lines of the river, in a drawing of 960 by 460 units.
export const river = { width: 960, height: 460 };

/** Between two points of a line; short enough for it to look round. */
const step = 16;
const firstThought = { x: 590, y: 112 };
const thoughtDistance = 112;
const laneHeight = 48;

const swell = (thoughts: number) => 16 * Math.sin(1.8 * thoughts);

export function thoughtPlace(lane: number, index: number): { x: number; y: number } {
  return {
    x: firstThought.x + thoughtDistance * index,
    y: firstThought.y + laneHeight * lane + swell(index),
  };
}

/** Runs through the places of its thoughts, and comes from further apart. */
export function streamPath(lane: number): string {
  return pathOf((x) => {
    const upstream = Math.max(0, firstThought.x - x) / firstThought.x;
    const spread = (lane - 2.5) * 10 * upstream ** 2;
    return firstThought.y + laneHeight * lane + swell((x - firstThought.x) / thoughtDistance) + spread;
  });
}

export const groundLineCount = 34;
/** The ground goes on above and below the drawing, for a window that is higher than it. */
const ground = { top: -110, bottom: 570 };

export function groundLinePath(index: number): string {
  const height = ground.top + ((ground.bottom - ground.top) / (groundLineCount - 1)) * index;
  return pathOf((x) => height + 13 * Math.sin(x / 118 + index * 0.31) + 7 * Math.sin(x / 53 - index * 0.17));
}

/** Minutes of a day lie between the left edge and the contour at the right one. */
export function cursorPlace(minute: number): number {
  return Math.max(20, (minute / 1440) * 900);
}

function pathOf(heightAt: (x: number) => number): string {
  const points = Array.from({ length: river.width / step + 1 }, (_, index) => {
    const x = index * step;
    return `${x} ${heightAt(x).toFixed(1)}`;
  });
  return `M${points.join('L')}`;
}
