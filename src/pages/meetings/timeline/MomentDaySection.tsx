/*
 * Draws one day of the timeline: its heading, its count and the rows of its moments. As long as
 * useHeightWhileFar returns a height, the list is an empty box of that size; once it returns
 * undefined, the rows are drawn. This spares the work for days that are far away while the page
 * keeps roughly its length.
 */
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDayHeading } from '../../../core/time/format';
import { listEntrance } from '../../../core/ui/listEntrance';
import { momentDisplayTitle } from '../../../recording/moments/timelineTitles';
import type { MomentDay } from './momentDays';
import { MomentTimelineRow, type MomentRowProps } from './MomentTimelineRow';
import type { FoundMoments } from './timelineView';
import { useHeightWhileFar } from './useHeightWhileFar';

/** With a title on one line and a preview on two. */
const usualRowPixels = 107;
/**
 * Added once for each list, whatever the number of its rows.
 */
const framePixels = 14;
/**
 * Days with index 0 to 3 count as near from the start.
 */
const daysInSightAtFirst = 4;

interface MomentDaySectionProps extends Pick<MomentRowProps, 'query' | 'onOpen' | 'onDelete'> {
  day: MomentDay;
  /** In the list of days. */
  index: number;
  now: Date;
  selectedId: number | null;
  aiTitles: Record<number, string>;
  passages: FoundMoments['passages'];
}

export function MomentDaySection({
  day: { key, date, moments },
  index,
  now,
  selectedId,
  aiTitles,
  query,
  passages,
  onOpen,
  onDelete,
}: MomentDaySectionProps) {
  const { t } = useTranslation();
  const list = useRef<HTMLOListElement>(null);
  // An estimate from the number of rows: three moments give 3 × 107 + 14 = 335 pixels. The count
  // is part of the key, so a day that gains or loses a moment gets another key.
  const height = useHeightWhileFar(list, {
    key: `${key} ${moments.length}`,
    isNear: index < daysInSightAtFirst,
    height: moments.length * usualRowPixels + framePixels,
  });
  const entrance = listEntrance(index);
  const heading = formatDayHeading(date, now);
  // Height and rows exclude each other: without a height the style sets nothing, and the list
  // grows to fit its rows.
  return (
    <section {...entrance} className={`pv-moment-timeline__day ${entrance.className}`} aria-label={heading}>
      <header className="pv-moment-timeline__day-header">
        <h3>{heading}</h3>
        <span>{t('timeline.dayCount', { n: moments.length, count: moments.length })}</span>
      </header>
      <ol ref={list} className="pv-card pv-moment-timeline__list" style={{ height }}>
        {height === undefined &&
          moments.map((moment) => (
            <MomentTimelineRow
              key={moment.id}
              moment={moment}
              title={momentDisplayTitle(moment, aiTitles)}
              query={query}
              passage={passages[moment.id]}
              selected={moment.id === selectedId}
              onOpen={onOpen}
              onDelete={onDelete}
            />
          ))}
      </ol>
    </section>
  );
}
