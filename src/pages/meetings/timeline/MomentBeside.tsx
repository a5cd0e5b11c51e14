// The open moment beside the list of a wide window.
import type { KeyboardEvent, Ref } from 'react';
import { useTranslation } from 'react-i18next';
import { BackButton } from '../../../core/ui/BackButton';
import { isEscape } from '../../../core/util/keys';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { momentDisplayTitle } from '../../../recording/moments/timelineTitles';
import { MeetingDetail } from '../moment/MeetingDetail';
import { momentRow } from './momentRow';

interface MomentBesideProps {
  ref: Ref<HTMLDivElement>;
  selectedId: number | null;
}

export function MomentBeside({ ref, selectedId }: MomentBesideProps) {
  const { t } = useTranslation();
  // Undefined while the store doesn't hold the moment; the region then takes a general name.
  const title = useMomentsStore(({ moments, timelineAiTitles }) => {
    const moment = moments.find(({ id }) => id === selectedId);
    return moment && momentDisplayTitle(moment, timelineAiTitles);
  });

  if (selectedId === null) return null;

  // The row is looked up at the press and not kept, since the list may have been drawn anew. If it
  // isn't on the page, the focus stays where it is.
  const backToList = () => momentRow(selectedId)?.querySelector('button')?.focus();

  function leaveOnEscape(event: KeyboardEvent) {
    // Dialogs of the moment stand elsewhere on the page, and close by themselves.
    const isInside = event.currentTarget.contains(event.target as Node);
    // React passes events of a portal on to its parent in the component tree, so keys pressed in
    // such a dialog can arrive here too. An Escape that something inside has already handled is
    // left alone.
    if (isInside && isEscape(event) && !event.defaultPrevented) backToList();
  }

  // The key gives each moment a new pane, so neither scroll position nor state passes from one to
  // the next. The tabIndex lets MeetingsPage focus it.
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
