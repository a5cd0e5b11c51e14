import {
  Activity,
  CalendarCheck,
  ChartLine,
  FileText,
  Mic,
  RefreshCw,
  TrendingDown,
  TrendingUp,
} from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { MomentRecord } from '../../../api/records/moment';
import { formatPercent } from '../../../core/language/numbers';
import { startOfDay } from '../../../core/time/calendarDays';
import { formatMonthDay } from '../../../core/time/format';
import { useSkin } from '../../../core/ui/SkinSlot';
import type { ActivityDays } from './useActivityDays';
import { buildWeeklyReview, formatHours, type WeeklyReview } from './weeklyReview';
import { WeeklyReviewChart } from './WeeklyReviewChart';
import './weeklyReview.css';

interface WeeklyReviewCardProps {
  activity: ActivityDays;
  moments: readonly MomentRecord[];
  now: Date;
}

export function WeeklyReviewCard({ activity, moments, now }: WeeklyReviewCardProps) {
  const { t } = useTranslation();
  const { skinId, appearance } = useSkin();
  const review = useMemo(
    () => buildWeeklyReview(activity.value, moments, now),
    [activity.value, moments, now],
  );
  return (
    <section className={`pv-card pv-review ${activity.value ? '' : 'is-unknown'}`}>
      <header className="pv-review__head">
        <h2 className="pv-h3">
          <ChartLine size={16} aria-hidden="true" />
          {t('record.review.title')}
        </h2>
        <span className="pv-review__range">
          {formatMonthDay(startOfDay(review.startDay))} – {formatMonthDay(startOfDay(review.endDay))}
        </span>
      </header>
      <p className="pv-review__total">
        <span className="pv-sr-only">{t('record.review.duration')}</span>
        <strong className="pv-clock">{formatHours(review.seconds)}</strong>
        {t('record.review.hoursUnit')}
        <ChangeBadge percent={review.deltaPercent} />
      </p>
      <p className="pv-review__compare">
        {activity.error
          ? t('record.review.unavailable')
          : review.previousSeconds > 0
            ? t('record.review.versusLastWeek', { value: formatHours(review.previousSeconds) })
            : t('record.review.noBaseline')}
      </p>
      <WeeklyReviewChart
        review={review}
        loading={activity.loading && !activity.value}
        skinKey={`${skinId}/${appearance}`}
      />
      {activity.error ? (
        <button type="button" className="pv-text-action pv-review__retry" onClick={activity.reload}>
          <RefreshCw size={14} aria-hidden="true" />
          {t('common.retry')}
        </button>
      ) : (
        <ReviewCounts review={review} />
      )}
    </section>
  );
}

function ChangeBadge({ percent }: { percent?: number }) {
  if (!percent) return null;
  const Trend = percent > 0 ? TrendingUp : TrendingDown;
  return (
    <span className="pv-review__change">
      <Trend size={14} aria-hidden="true" />
      {formatPercent(Math.abs(percent))}
    </span>
  );
}

const counts = [
  { key: 'moments', unitKey: 'record.review.unitItems', Icon: Activity },
  { key: 'recordings', unitKey: 'record.review.unitItems', Icon: Mic },
  { key: 'summaries', unitKey: 'record.review.unitItems', Icon: FileText },
  { key: 'activeDays', unitKey: 'record.review.unitDays', Icon: CalendarCheck },
] as const;

function ReviewCounts({ review }: { review: WeeklyReview }) {
  const { t } = useTranslation();
  return (
    <dl className="pv-review__counts">
      {counts.map(({ key, unitKey, Icon }) => (
        <div key={key}>
          <dt>
            <Icon size={13} aria-hidden="true" />
            {t(`record.review.${key}`)}
          </dt>
          <dd className="pv-clock">
            {review[key]}
            {t(unitKey) && <small>{t(unitKey)}</small>}
          </dd>
        </div>
      ))}
    </dl>
  );
}
