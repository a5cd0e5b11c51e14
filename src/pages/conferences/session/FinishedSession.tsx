// What a session came to: its minutes, or that they are on their way, and its words.
import { Activity, useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConferenceSessionDetailRecord } from '../../../api/records/conference';
import type { SummaryDocumentRecord } from '../../../api/records/summaryDocument';
import { sessionSpeakerLabel } from '../../../core/conference/speakers';
import { EmptyState } from '../../../core/ui/EmptyState';
import { MinutesTabs, type MinutesTab } from '../../../minutes/MinutesTabs';
import { FinalSummary } from '../../../minutes/summary/FinalSummary';
import { SourceJumpProvider } from '../../../minutes/transcript/SourceLink';
import { TranscriptCard, type SpeakerLabelOf } from '../../../minutes/transcript/TranscriptCard';
import { useSourceJump } from '../../../minutes/transcript/useSourceJump';
import { useSectionsInSteps } from './useSectionsInSteps';

/** The service is still writing the minutes of the recording, or was not asked yet since the last word. */
export function areMinutesPending({ session, warnings }: ConferenceSessionDetailRecord): boolean {
  return session.live || warnings.includes('PARLEVO_INCLUDE_NOT_READY');
}

interface FinishedSessionProps {
  detail: ConferenceSessionDetailRecord;
  tab: MinutesTab;
  onTabChange: (tab: MinutesTab) => void;
}

export function FinishedSession({ detail, tab, onTabChange }: FinishedSessionProps) {
  const { t } = useTranslation();
  const { transcript } = detail;
  const hasWords = transcript !== null && transcript.segments.length > 0;
  const jump = useSourceJump({ enabled: hasWords, reveal: () => onTabChange('transcript') });
  const tentative = t('conference.speakerTentative');
  const speakerLabel = useCallback<SpeakerLabelOf>(
    (segment) => sessionSpeakerLabel(segment, detail, tentative),
    [detail, tentative],
  );

  if (!hasWords) return <Minutes detail={detail} />;
  return (
    <>
      <MinutesTabs className="pv-session-tabs" value={tab} onChange={onTabChange} />
      {/* Both stay on the page: whoever comes back from the words finds the minutes as they were. */}
      <SourceJumpProvider jump={jump}>
        <Activity mode={tab === 'summary' ? 'visible' : 'hidden'}>
          <Minutes detail={detail} />
        </Activity>
        <Activity mode={tab === 'transcript' ? 'visible' : 'hidden'}>
          <TranscriptCard editable={transcript} speakerLabel={speakerLabel} />
        </Activity>
      </SourceJumpProvider>
    </>
  );
}

function Minutes({ detail }: { detail: ConferenceSessionDetailRecord }) {
  const { t } = useTranslation();
  const { summary_document, session } = detail;
  if (summary_document) return <WrittenMinutes document={summary_document} title={session.title} />;
  if (!areMinutesPending(detail))
    return <EmptyState title={t('conference.noMinutes')} hint={t('conference.noMinutesHint')} />;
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

function WrittenMinutes({ document, title }: { document: SummaryDocumentRecord; title: string }) {
  return <FinalSummary document={useSectionsInSteps(document)} momentTitle={title} />;
}
