// The record page while nothing records: one button, and what has been gathered so far.
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { calendarDay, mondayOf, startOfDay } from '../../core/time/calendarDays';
import { formatMonthDayWeekday } from '../../core/time/format';
import { Spinner } from '../../core/ui/Spinner';
import { ActivityHeatmap } from './ActivityHeatmap';
import { CaptureCard, type CaptureCardProps } from './CaptureCard';
import { greetingKey } from './greeting';
import { RecentMoments, type MomentList } from './RecentMoments';
import type { ActivityDays } from './useActivityDays';
import { WeeklyReviewCard } from './WeeklyReviewCard';
import './record.css';

interface IdleViewProps {
  username: string;
  now: Date;
  capture: CaptureCardProps;
  /** An earlier recording is still on its way. */
  saving: boolean;
  lastSavedMomentId: number | null;
  list: MomentList;
  activity: ActivityDays;
  onReload: () => void;
  onOpen: (momentId: number) => void;
  /** Where the recording goes, for those who can choose. */
  destination?: ReactNode;
}

export function IdleView({ now, list, activity, onOpen, ...page }: IdleViewProps) {
  return (
    <div className="pv-record">
      <Greeting username={page.username} now={now} list={list} />
      <div className="pv-record__main">
        {page.destination}
        <CaptureCard {...page.capture} />
        <LastRecording saving={page.saving} lastSavedMomentId={page.lastSavedMomentId} onOpen={onOpen} />
        <ActivityHeatmap activity={activity} today={calendarDay(now)} />
      </div>
      <div className="pv-record__side">
        <WeeklyReviewCard activity={activity} moments={list.moments} now={now} />
        <RecentMoments list={list} onReload={page.onReload} onOpen={onOpen} />
      </div>
    </div>
  );
}

function Greeting({ username, now, list }: Pick<IdleViewProps, 'username' | 'now' | 'list'>) {
  const { t } = useTranslation();
  const greeting = t(greetingKey(now.getHours()));
  const monday = startOfDay(mondayOf(calendarDay(now)));
  const thisWeek = list.moments.filter(
    (moment) => new Date(moment.occurred_at ?? moment.created_at) >= monday,
  );
  return (
    <header className="pv-record__greeting">
      <h2 className="pv-h1">
        {username ? t('record.greetingWithName', { greeting, name: username }) : greeting}
      </h2>
      <p className="pv-muted">
        {formatMonthDayWeekday(now)}
        {thisWeek.length > 0 && t('record.weekCount', { n: thisWeek.length })}
      </p>
    </header>
  );
}

type LastRecordingProps = Pick<IdleViewProps, 'saving' | 'lastSavedMomentId' | 'onOpen'>;

/** What became of the recording before. */
function LastRecording({ saving, lastSavedMomentId, onOpen }: LastRecordingProps) {
  const { t } = useTranslation();
  return (
    <>
      {saving && (
        <p className="pv-last-recording" role="status">
          <Spinner size={16} />
          {t('record.previousSaving')}
        </p>
      )}
      {lastSavedMomentId !== null && (
        <button
          type="button"
          className="pv-last-recording is-saved"
          onClick={() => onOpen(lastSavedMomentId)}
        >
          <svg className="pv-last-recording__check" viewBox="0 0 20 20" aria-hidden="true">
            <path d="m5.5 10.5 3 3 6-7" />
          </svg>
          <span className="pv-last-recording__text">{t('record.savedGenerating')}</span>
          <span className="pv-accent-text">{t('common.view')}</span>
        </button>
      )}
    </>
  );
}
