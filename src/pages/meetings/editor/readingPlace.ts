// The transcript and its editor show the same lines. Whoever changes between them stays where he was, be it at the
// two-thousandth.
import type { RefObject } from 'react';
import { glideToMiddle } from '../../../minutes/transcript/glideToMiddle';

/** The next line is at most so far away from any place between two. */
const reachPx = [0, 24, -24, 48, -48];

/** Of the change under way: the line to return to. */
export type ReadingPlace = RefObject<string | undefined>;

export function noteLine(place: ReadingPlace): void {
  place.current = lineInSight();
}

/** The line in the middle of the window; none where the first one can be seen, since nothing has to be found again there. */
function lineInSight(): string | undefined {
  const first = document.querySelector('[data-segment-id]')?.getBoundingClientRect();
  if (!first || first.top >= 0) return undefined;
  for (const distance of reachPx) {
    const elements = document.elementsFromPoint(
      first.left + first.width / 2,
      window.innerHeight / 2 + distance,
    );
    for (const element of elements) {
      const line = element.closest<HTMLElement>('[data-segment-id]');
      if (line) return line.dataset.segmentId;
    }
  }
  return undefined;
}

export function returnTo(place: ReadingPlace): void {
  const segmentId = place.current;
  place.current = undefined;
  const line =
    segmentId && document.querySelector<HTMLElement>(`[data-segment-id="${CSS.escape(segmentId)}"]`);
  if (line) glideToMiddle(line);
}
