// What a session came to: its minutes, or that they are on their way, and its words. Before it has begun, when it will.
import { Activity, useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConferenceSessionDetailRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import type { SummaryDocumentRecord } from '../../../api/records/summaryDocument';
import { sessionPhase } from '../../../core/conference/schedule';
import { sessionSpeakerLabel } from '../../../core/conference/speakers';
import { localDateKey } from '../../../core/time/dayKeys';
import { formatHourMinute, formatMonthDayWeekday } from '../../../core/time/format';
import { zonedWallClock } from '../../../core/time/zones';
import { EmptyState } from '../../../core/ui/EmptyState';
import { useNow } from '../../../core/ui/useNow';
import { MinutesTabs, type MinutesTab } from '../../../minutes/MinutesTabs';
import { FinalSummary } from '../../../minutes/summary/FinalSummary';
import { SourceJumpProvider } from '../../../minutes/transcript/SourceLink';
import { TranscriptCard, type SpeakerLabelOf } from '../../../minutes/transcript/TranscriptCard';
import { useSourceJump } from '../../../minutes/transcript/useSourceJump';
import { useSectionsInSteps } from './useSectionsInSteps';

/** The service is still writing the minutes of the recording, or was not asked yet since the last word. */
export function areMinutesPending({ session, warnings }: ConferenceSessionDetailRecord): boolean {
  // One of the two is enough. The record may still say live after the page has seen the recording
  // end, so that state counts as pending too. The session page goes on polling until this is false
  // and there is a document.
  return session.live || warnings.includes('PARLEVO_INCLUDE_NOT_READY');
}

interface MinutesProps {
  detail: ConferenceSessionDetailRecord;
  /** Of the times on the page. */
  timeZone: string;
}

/**
 * The tab is held by the page, which sets it back to the summary when a recording ends.
 */
interface FinishedSessionProps extends MinutesProps {
  tab: MinutesTab;
  onTabChange: (tab: MinutesTab) => void;
}

/**
 * Without words there is nothing to switch to, so the minutes stand alone, without tabs. With
 * words, both panes are mounted and the tab only decides which one is visible.
 */
export function FinishedSession({ detail, timeZone, tab, onTabChange }: FinishedSessionProps) {
  const { t } = useTranslation();
  const { transcript } = detail;
  const hasWords = transcript !== null && transcript.segments.length > 0;
  // The transcript may be the hidden pane when a source is pressed, so revealing it means changing
  // the tab first.
  const jump = useSourceJump({ enabled: hasWords, reveal: () => onTabChange('transcript') });
  const tentative = t('conference.speakerTentative');
  // Keeps its identity until the detail or the translated word changes, so that a mere change of
  // tab hands the transcript the same function.
  const speakerLabel = useCallback<SpeakerLabelOf>(
    (segment) => sessionSpeakerLabel(segment, detail, tentative),
    [detail, tentative],
  );

  const minutes = <Minutes detail={detail} timeZone={timeZone} />;
  // Has to come after the hooks above: words may arrive with a later read, and React needs the
  // same hooks in the same order on each render.
  if (!hasWords) return minutes;
  return (
    <>
      <MinutesTabs className="pv-session-tabs" value={tab} onChange={onTabChange} />
      {/* Both stay on the page: whoever comes back from the words finds the minutes as they were. */}
      <SourceJumpProvider jump={jump}>
        <Activity mode={tab === 'summary' ? 'visible' : 'hidden'}>{minutes}</Activity>
        <Activity mode={tab === 'transcript' ? 'visible' : 'hidden'}>
          <TranscriptCard editable={transcript} speakerLabel={speakerLabel} />
        </Activity>
      </SourceJumpProvider>
    </>
  );
}

/**
 * The order of the checks matters: a document is shown as soon as there is one, even while the
 * minutes still count as pending. Only without one does it matter whether they are being written
 * or nothing is to be expected yet.
 */
function Minutes({ detail, timeZone }: MinutesProps) {
  const { t } = useTranslation();
  const { summary_document, session } = detail;
  if (summary_document) return <WrittenMinutes document={summary_document} title={session.title} />;
  if (!areMinutesPending(detail)) return <NothingYet session={session} timeZone={timeZone} />;
  return (
    <div className="pv-card pv-session-pending" role="status">
      <span className="pv-session-pending__dots" aria-hidden="true">
        <i />
        <i />
        <i />
      </span>
      <h2 className="pv-h3">{t('conference.minutesPending')}</h2>
      <p>{t('conference.minutesPendingHint')}</p>
    </div>
  );
}

/** Whoever waits at the door must not think that it is over. */
function NothingYet({ session, timeZone }: { session: ConferenceSessionRecord; timeZone: string }) {
  const { t } = useTranslation();
  const now = useNow(1);

  // Names the day only when it isn't today.
  function beginning(): string {
    const start = zonedWallClock(new Date(session.starts_at), timeZone);
    const time = formatHourMinute(start);
    // Both sides are read by the clock of the same zone before their dates are compared. With
    // Berlin in winter, a start at 23:30 UTC is 00:30 on the next day there; at 21:00 UTC it is
    // still 22:00 of the day before, so the day is named although the UTC dates are equal.
    const isToday = localDateKey(start) === localDateKey(zonedWallClock(now, timeZone));
    if (isToday) return t('conference.beginsAt', { time });
    return t('conference.beginsOn', { day: formatMonthDayWeekday(start), time });
  }
  const phase = sessionPhase(session, now);
  // Only a session that is over may say that it has no minutes; one that is due or under way gets
  // the hint about reading along.
  if (phase === 'ended')
    return <EmptyState title={t('conference.noMinutes')} hint={t('conference.noMinutesHint')} />;
  return (
    <EmptyState
      title={phase === 'upcoming' ? beginning() : t('conference.phase.ongoing')}
      hint={t('conference.readAlongHint')}
    />
  );
}

/**
 * A component of its own because the hook needs a document, and Minutes, which may have none,
 * could not call it under a condition.
 */
function WrittenMinutes({ document, title }: { document: SummaryDocumentRecord; title: string }) {
  return <FinalSummary document={useSectionsInSteps(document)} momentTitle={title} />;
}
