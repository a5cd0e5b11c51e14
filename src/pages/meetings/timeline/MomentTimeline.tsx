/*
 * Draws the days one below the other and lets the arrow keys move between their moments. One key
 * handler on the outer element serves all rows, as key presses bubble up to it. It reads the
 * moments from the page itself, so the order on the page is the order of the steps, also across
 * days.
 */
import type { KeyboardEvent } from 'react';
import { useNow } from '../../../core/ui/useNow';
import type { MomentDay } from './momentDays';
import { MomentDaySection } from './MomentDaySection';
import type { MomentRowProps } from './MomentTimelineRow';
import './momentTimeline.css';
import type { FoundMoments } from './timelineView';

interface MomentTimelineProps extends Pick<MomentRowProps, 'query' | 'onOpen' | 'onDelete'> {
  sections: readonly MomentDay[];
  selectedId: number | null;
  /** A narrow window shows one moment at a time, and none of them beside the list. */
  desktop: boolean;
  aiTitles: Record<number, string>;
  passages: FoundMoments['passages'];
}

/**
 * What isn't named here goes on to each day unchanged.
 */
export function MomentTimeline({ sections, selectedId, desktop, ...rows }: MomentTimelineProps) {
  // One time for all days, so their headings are worked out from the same now.
  const now = useNow();
  return (
    <div className="pv-moment-timeline" onKeyDown={moveBetweenMoments}>
      {sections.map((day, index) => (
        <MomentDaySection
          key={day.key}
          {...rows}
          day={day}
          index={index}
          now={now}
          selectedId={desktop ? selectedId : null}
        />
      ))}
    </div>
  );
}

const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };

/** The arrow keys lead from moment to moment, past the buttons that each of them has. */
function moveBetweenMoments(event: KeyboardEvent<HTMLElement>): void {
  const step = steps[event.key];
  // Other keys have no step and keep their usual effect, as do arrows pressed with Alt, Ctrl or
  // Meta.
  if (!step || event.altKey || event.ctrlKey || event.metaKey) return;
  const current = (event.target as Element).closest('.pv-moment-timeline__row');
  const moments = [...event.currentTarget.querySelectorAll<HTMLElement>('.pv-moment-timeline__content')];
  const place = moments.findIndex((moment) => current?.contains(moment));
  const next = moments[place + step];
  // From the second of three moments, place 1, the down key leads to 2; from there moments[3] is
  // undefined and nothing happens. The check of place is needed too: outside a row it is -1, and
  // one step down would give 0, the first moment.
  if (place < 0 || !next) return;
  // Only now that there is somewhere to go; at either end the arrow still scrolls.
  event.preventDefault();
  next.focus();
}
