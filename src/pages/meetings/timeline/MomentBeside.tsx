// The open moment beside the list of a wide window.
import type { KeyboardEvent, Ref } from 'react';
import { useTranslation } from 'react-i18next';
import { BackButton } from '../../../core/ui/BackButton';
import { EmptyState } from '../../../core/ui/EmptyState';
import { isEscape } from '../../../core/util/keys';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { MeetingDetail } from '../moment/MeetingDetail';
import { momentRow } from './momentRow';
import { momentDisplayTitle } from './momentTexts';

interface MomentBesideProps {
  ref: Ref<HTMLDivElement>;
  selectedId: number | null;
}

export function MomentBeside({ ref, selectedId }: MomentBesideProps) {
  const { t } = useTranslation();
  const title = useMomentsStore(({ moments, timelineAiTitles }) => {
    const moment = moments.find(({ id }) => id === selectedId);
    return moment && momentDisplayTitle(moment, timelineAiTitles);
  });

  if (selectedId === null)
    return (
      <div className="pv-timeline__pane pv-scroll-none" tabIndex={-1}>
        <div className="pv-timeline__nothing">
          <EmptyState title={t('timeline.selectOne')} hint={t('timeline.selectOneHint')} />
        </div>
      </div>
    );

  const backToList = () => momentRow(selectedId)?.querySelector('button')?.focus();

  function leaveOnEscape(event: KeyboardEvent) {
    // Dialogs of the moment stand elsewhere on the page, and close by themselves.
    const isInside = event.currentTarget.contains(event.target as Node);
    if (isInside && isEscape(event) && !event.defaultPrevented) backToList();
  }

  return (
    <div
      key={selectedId}
      ref={ref}
      role="region"
      aria-label={title ?? t('topbar.detail')}
      className="pv-timeline__pane pv-scroll-none"
      tabIndex={-1}
      data-scrolls-page=""
      onKeyDown={leaveOnEscape}
    >
      <BackButton
        className="pv-timeline__return"
        label={t('common.back')}
        aria-keyshortcuts="Escape"
        onClick={backToList}
      />
      <MeetingDetail meetingId={selectedId} variant="embedded" />
    </div>
  );
}
