import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { currentLanguage } from '../../../core/language/i18n';
import { startOfDay } from '../../../core/time/calendarDays';
import { formatMonthDay } from '../../../core/time/format';
import { Skeleton } from '../../../core/ui/Skeleton';
import { formatHours, type WeeklyReview } from './weeklyReview';

interface WeeklyReviewChartProps {
  review: WeeklyReview;
  loading: boolean;
  /** The chart is drawn anew when it changes, in the colours of the moment. */
  skinKey: string;
}

type WeeklyChart = typeof import('./weeklyChart');

export function WeeklyReviewChart({ review, loading, skinKey }: WeeklyReviewChartProps) {
  const { t } = useTranslation();
  const element = useRef<HTMLDivElement>(null);
  const [drawn, setDrawn] = useState<{
    chart: ReturnType<WeeklyChart['createWeeklyChart']>;
    optionsOf: WeeklyChart['weeklyReviewChartOptions'];
  }>();

  useEffect(() => {
    let isGone = false;
    let dispose = () => {};
    import('./weeklyChart').then(({ createWeeklyChart, weeklyReviewChartOptions }) => {
      if (isGone || !element.current) return;
      const chart = createWeeklyChart(element.current);
      const sizes = new ResizeObserver(() => chart.resize());
      sizes.observe(element.current);
      dispose = () => {
        sizes.disconnect();
        chart.dispose();
      };
      setDrawn({ chart, optionsOf: weeklyReviewChartOptions });
      // Without the library the card still has its figures.
    }, console.warn);
    return () => {
      isGone = true;
      dispose();
    };
  }, []);

  const language = currentLanguage();
  const unit = t('record.review.tooltip');
  useEffect(() => {
    if (!drawn || !skinKey) return;
    try {
      // The colours are read from the page, so each skin and appearance draws anew.
      drawn.chart.setOption(drawn.optionsOf(review, language, unit), true);
    } catch (failure) {
      // A skin with a malformed colour costs the line, not the page.
      console.warn(failure);
    }
  }, [drawn, review, skinKey, language, unit]);

  return (
    <div className="pv-review__chart">
      <div ref={element} role="img" aria-label={t('record.review.chartAria')} />
      {/* For those who can't see the line. */}
      <ul className="pv-sr-only">
        {review.points.map(
          ({ day, seconds, unknown }) =>
            !unknown && (
              <li key={day}>
                {formatMonthDay(startOfDay(day))} · {formatHours(seconds)} {unit}
              </li>
            ),
        )}
      </ul>
      {(loading || !drawn) && <Skeleton className="pv-review__chart-placeholder" />}
    </div>
  );
}
