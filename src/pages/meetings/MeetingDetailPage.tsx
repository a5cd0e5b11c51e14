// One moment: its minutes and its transcript.
import { Activity, startTransition, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useParams } from 'react-router';
import type { MomentDetailRecord } from '../../api/records/moment';
import { api } from '../../core/http/api';
import { InlineRetry } from '../../core/ui/ErrorBanner';
import { SegmentedTabs } from '../../core/ui/SegmentedTabs';
import { Spinner } from '../../core/ui/Spinner';
import { FinalSummary } from '../../minutes/summary/FinalSummary';
import { SourceJumpProvider } from '../../minutes/transcript/SourceLink';
import { TranscriptCard } from '../../minutes/transcript/TranscriptCard';
import { useSourceJump } from '../../minutes/transcript/useSourceJump';
import './meetingDetail.css';

export function MeetingDetailPage() {
  const id = Number(useParams().id);
  const [attempt, setAttempt] = useState(0);
  return <MeetingDetail key={`${id} ${attempt}`} meetingId={id} onRetry={() => setAttempt(attempt + 1)} />;
}

function MeetingDetail({ meetingId, onRetry }: { meetingId: number; onRetry: () => void }) {
  const [detail, setDetail] = useState<MomentDetailRecord>();
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    let current = true;
    api.getMoment(meetingId, ['document', 'transcript', 'editable_transcript']).then(
      // Drawn in small steps, so that hours of talk do not hold up the page.
      (answer) => current && startTransition(() => setDetail(answer)),
      () => current && setFailed(true),
    );
    return () => {
      current = false;
    };
  }, [meetingId]);

  if (detail) return <MinutesAndTranscript detail={detail} />;
  return failed ? <InlineRetry onRetry={onRetry} /> : <Spinner size={32} />;
}

function MinutesAndTranscript({ detail }: { detail: MomentDetailRecord }) {
  const { t } = useTranslation();
  const [tab, setTab] = useState<'summary' | 'transcript'>('summary');
  const { moment, transcript_text, editable_transcript, sources } = detail;
  const texts = [transcript_text, ...(editable_transcript?.segments ?? []).map(({ text }) => text)];
  const jump = useSourceJump({
    enabled: [...texts, ...sources.map(({ text }) => text)].some((text) => text?.trim()),
    reveal: () => setTab('transcript'),
  });
  return (
    <div className="pv-meeting">
      <h2 className="pv-h1">{moment.title}</h2>
      <SegmentedTabs
        value={tab}
        onChange={setTab}
        tabs={[
          { value: 'summary', label: t('detail.summaryTab') },
          { value: 'transcript', label: t('detail.transcriptTab') },
        ]}
      />
      {/* Both stay on the page: a switch shows what is there, and what was opened stays open. */}
      <SourceJumpProvider jump={jump}>
        <Activity mode={tab === 'summary' ? 'visible' : 'hidden'}>
          <FinalSummary
            document={detail.summary_document}
            summary={moment.summary}
            momentTitle={moment.title}
          />
        </Activity>
        <Activity mode={tab === 'transcript' ? 'visible' : 'hidden'}>
          <TranscriptCard
            transcript={transcript_text}
            editable={editable_transcript}
            sources={sources}
            edited={moment.transcript_user_edited}
          />
        </Activity>
      </SourceJumpProvider>
    </div>
  );
}
