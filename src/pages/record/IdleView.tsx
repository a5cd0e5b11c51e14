// The record page while nothing records: one button, and what has been gathered so far.
import { CloudOff, TriangleAlert, X } from 'lucide-react';
import type { PropsWithChildren } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { MomentRecord } from '../../api/records/moment';
import { routes } from '../../core/routes';
import { calendarDay, mondayOf, startOfDay } from '../../core/time/calendarDays';
import { formatMonthDayWeekday } from '../../core/time/format';
import { IconButton } from '../../core/ui/IconButton';
import { Spinner } from '../../core/ui/Spinner';
import { useWideViewport } from '../../core/ui/useMediaQuery';
import { momentTime } from '../../recording/moments/momentTime';
import { ActivityHeatmap } from './activity/ActivityHeatmap';
import type { ActivityDays } from './activity/useActivityDays';
import { WeeklyReviewCard } from './activity/WeeklyReviewCard';
import { CaptureCard, type CaptureCardProps } from './capture/CaptureCard';
import { DestinationPicker } from './destination/DestinationPicker';
import type { UploadJob } from '../../recording/queue/uploadJob';
import type { RecordingDestination } from './destination/useRecordingDestination';
import { greetingKey } from './greeting';
import { RecentMoments, type MomentList } from './RecentMoments';
import './record.css';

interface IdleViewProps {
  username: string;
  now: Date;
  capture: CaptureCardProps;
  /** An earlier recording is still on its way. */
  saving: boolean;
  /** A note or a file still goes to the timeline, though its user has been on another page. */
  capturing?: boolean;
  /** Why one still lies on this device. */
  waiting?: 'unreachable' | 'refused';
  /** The desktop shell could not send it, and waits for the user. */
  unsent?: Pick<UploadJob, 'error'>;
  lastSavedMomentId: number | null;
  /** Why the recording that was asked for didn't begin. */
  startFailure?: string | null;
  onCloseStartFailure?: () => void;
  /** Closes the notice that the recording ended by itself; none when it didn't. */
  onCloseInterrupted?: () => void;
  /** Where it can be gone on with, if it was a conference talk. */
  interruptedTalk?: string;
  list: MomentList;
  activity: ActivityDays;
  onReload: () => void;
  onOpen: (momentId: number) => void;
  destination?: RecordingDestination;
}

export function IdleView({ now, list, activity, onOpen, ...page }: IdleViewProps) {
  const { t } = useTranslation();
  const isWide = useWideViewport();
  const { starting, compose } = page.capture;
  // It comes late, for a few: where it doesn't push the record button away.
  const destination = page.destination && (
    <DestinationPicker destination={page.destination} disabled={starting} />
  );
  return (
    <div className="pv-record">
      <header className="pv-record__head">
        <Greeting username={page.username} now={now} list={list} />
        {isWide && destination}
      </header>
      <div className="pv-record__main">
        <CaptureCard {...page.capture} />
        {!isWide && destination}
        {page.capturing && !compose.busy && (
          <p className="pv-last-recording" role="status">
            <Spinner size={16} />
            {t('record.processingContent')}
          </p>
        )}
        <LastRecording {...page} list={list} onOpen={onOpen} />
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
  const thisWeek = list.moments.filter((moment) => momentTime(moment) >= monday);
  return (
    <div className="pv-record__greeting">
      <h2 className="pv-h1">
        {username ? t('record.greetingWithName', { greeting, name: username }) : greeting}
      </h2>
      <p className="pv-muted">
        {formatMonthDayWeekday(now)}
        {thisWeek.length > 0 && t('record.weekCount', { n: thisWeek.length })}
      </p>
    </div>
  );
}

type LastRecordingProps = Pick<
  IdleViewProps,
  | 'saving'
  | 'waiting'
  | 'unsent'
  | 'lastSavedMomentId'
  | 'startFailure'
  | 'onCloseStartFailure'
  | 'onCloseInterrupted'
  | 'interruptedTalk'
  | 'list'
  | 'onOpen'
>;

/** What became of the recording before. */
function LastRecording({
  saving,
  waiting,
  unsent,
  lastSavedMomentId,
  startFailure,
  interruptedTalk,
  list,
  ...on
}: LastRecordingProps) {
  const { t } = useTranslation();
  const { onOpen, onCloseStartFailure, onCloseInterrupted } = on;
  return (
    <>
      {startFailure && <Trouble text={startFailure} onClose={onCloseStartFailure} />}
      {onCloseInterrupted && (
        <Trouble text={t('record.interrupted')} onClose={onCloseInterrupted}>
          {/* The record button here would record for its user alone. */}
          {interruptedTalk && (
            <Link className="pv-text-action" to={interruptedTalk} onClick={onCloseInterrupted}>
              {t('conference.manage.continueLive')}
            </Link>
          )}
        </Trouble>
      )}
      {saving && (
        <p className="pv-last-recording" role="status">
          <Spinner size={16} />
          {t('record.previousSaving')}
        </p>
      )}
      {waiting && !saving && (
        <p className="pv-last-recording" role="status">
          <CloudOff className="pv-last-recording__icon" size={18} aria-hidden="true" />
          {t(waiting === 'refused' ? 'errors.recordingRefused' : 'errors.recordingUploadsLater')}
        </p>
      )}
      {unsent && (
        <Link className="pv-last-recording is-failed" to={routes.timeline}>
          <Failure text={t('timeline.queue.failed')} reason={unsent.error} />
        </Link>
      )}
      {lastSavedMomentId !== null && (
        <SavedRecording
          moment={list.moments.find(({ id }) => id === lastSavedMomentId)}
          onOpen={() => onOpen(lastSavedMomentId)}
        />
      )}
    </>
  );
}

/** Stays until it is closed: somebody may look away while he waits for the recording to begin. */
function Trouble({ text, onClose, children }: PropsWithChildren<{ text: string; onClose?: () => void }>) {
  const { t } = useTranslation();
  return (
    <div className="pv-last-recording is-failed" role="alert">
      <TriangleAlert className="pv-last-recording__icon" size={18} aria-hidden="true" />
      <span className="pv-last-recording__text">{text}</span>
      {children}
      <IconButton label={t('userMenu.aboutClose')} onClick={onClose}>
        <X size={16} aria-hidden="true" />
      </IconButton>
    </div>
  );
}

interface SavedRecordingProps {
  /** Once it is in the list. */
  moment: MomentRecord | undefined;
  onOpen: () => void;
}

function SavedRecording({ moment, onOpen }: SavedRecordingProps) {
  const { t } = useTranslation();
  if (moment?.status === 'failed')
    return (
      <button type="button" className="pv-last-recording is-failed" onClick={onOpen}>
        <Failure text={t('errors.summaryFailed')} reason={moment.processing_error?.message} />
      </button>
    );
  return (
    <button type="button" className="pv-last-recording is-saved" onClick={onOpen}>
      <svg className="pv-last-recording__check" viewBox="0 0 20 20" aria-hidden="true">
        <path d="m5.5 10.5 3 3 6-7" />
      </svg>
      <span className="pv-last-recording__text">
        {t(moment?.status === 'done' ? 'record.savedShortToast' : 'record.savedGenerating')}
      </span>
      <span className="pv-accent-text">{t('common.view')}</span>
    </button>
  );
}

function Failure({ text, reason }: { text: string; reason: string | undefined }) {
  const { t } = useTranslation();
  return (
    <>
      <TriangleAlert className="pv-last-recording__icon" size={18} aria-hidden="true" />
      <span className="pv-last-recording__text">
        {text}
        <span className="pv-last-recording__reason">{reason}</span>
      </span>
      <span className="pv-accent-text">{t('common.view')}</span>
    </>
  );
}
