/*
 * Puts together the list side of the timeline: search field, calendar, the moments by day, the end
 * that reads on, and the dialog for deleting. What is filtered lives in the view of the parent,
 * and each control sends back only the part that it changes. The moments come in through list and
 * are grouped by day here. Opening passes through this component, which notes the moment first.
 * Deleting starts in a row, which sets the unwanted moment for the dialog.
 */
import { CalendarDays, ChevronsLeft } from 'lucide-react';
import { useCallback, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { MomentRecord } from '../../../api/records/moment';
import { localDateKey } from '../../../core/time/dayKeys';
import { IconButton } from '../../../core/ui/IconButton';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { UploadQueueButton } from '../uploads/UploadQueueButton';
import { DeleteMomentDialog } from './DeleteMomentDialog';
import { ListEnd } from './ListEnd';
import { groupMomentsByDay } from './momentDays';
import { MomentTimeline } from './MomentTimeline';
import type { MomentRowProps } from './MomentTimelineRow';
import { MonthCalendar } from './MonthCalendar';
import { NothingToShow } from './NothingToShow';
import { SearchField } from './SearchField';
import type { ChangeView, TimelineView } from './timelineView';
import { useFreshMoments } from './useFreshMoments';
import { noteOpened, useListPosition } from './useListPosition';
import type { TimelineMoments } from './useTimelineMoments';

interface MomentListProps {
  list: TimelineMoments;
  view: TimelineView;
  onChange: ChangeView;
  isWide: boolean;
  selectedId: number | null;
  onOpen: MomentRowProps['onOpen'];
  /**
   * Called once the store has deleted the moment, before the dialog is closed.
   */
  onDeleted: (moment: MomentRecord) => void;
}

export function MomentList({ list, view, onChange, isWide, selectedId, onOpen, onDeleted }: MomentListProps) {
  const { t } = useTranslation();
  // The month is null while the calendar is closed. Its button opens it at the chosen day, or at
  // today without one. Closing it keeps the day as a filter, which is why the button stays marked
  // for either.
  const { search, day, month } = view;
  const aiTitles = useMomentsStore(({ timelineAiTitles }) => timelineAiTitles);
  // Grouped again only when the moments shown change, not when a dialog opens or another moment is
  // selected.
  const sections = useMemo(() => groupMomentsByDay(list.shown), [list.shown]);
  // The moment that the dialog asks about; null keeps the dialog closed.
  const [unwanted, setUnwanted] = useState<MomentRecord | null>(null);
  const scroller = useRef<HTMLDivElement>(null);
  useFreshMoments(list.shown, list.refresh);
  // Search and day together name the list whose position is meant: "tea" without a day gives "tea
  // " and with a day also its time in milliseconds. The month is left out, as turning the pages of
  // the calendar doesn't change the list.
  useListPosition(scroller, `${search} ${day?.getTime() ?? ''}`);

  // Stays the same function as long as onOpen does, so the rows aren't handed a new one at every
  // render.
  const open = useCallback<MomentRowProps['onOpen']>(
    (moment, words) => {
      // Noted before onOpen, since in a narrow window that leads away from this page.
      noteOpened(moment.id);
      onOpen(moment, words);
    },
    [onOpen],
  );

  // The scroller is marked as scrolling the page only in a wide window without a selected moment;
  // otherwise the pane beside it has that mark, or nothing here does. ListEnd has the read count
  // as its key, so after another page it is mounted anew and observes again. Closing the dialog
  // clears the unwanted moment only if it is still the same one, so a deletion that ends late
  // can't close the question about another.
  return (
    <section className="pv-timeline__list" aria-label={t('timeline.title')}>
      <header className="pv-timeline__head">
        <h2 className="pv-h1">{t('timeline.title')}</h2>
        <UploadQueueButton />
        <IconButton
          className="pv-timeline__collapse"
          label={t('timeline.collapseList')}
          onClick={() => onChange({ isCollapsed: true })}
        >
          <ChevronsLeft size={18} aria-hidden="true" />
        </IconButton>
      </header>
      <div className="pv-timeline__filters">
        <SearchField text={search} onChange={(text) => onChange({ search: text })} />
        <IconButton
          className={`pv-timeline__calendar ${month || day ? 'is-on' : ''}`}
          label={t('timeline.calendar')}
          aria-pressed={month !== null}
          onClick={() => onChange({ month: month ? null : (day ?? new Date()) })}
        >
          <CalendarDays size={18} aria-hidden="true" />
        </IconButton>
      </div>
      {month && (
        <MonthCalendar
          markedDays={list.markedDays}
          selectedKey={day && localDateKey(day)}
          viewMonth={month}
          onViewMonthChange={(shown) => onChange({ month: shown })}
          onSelect={(chosen) => onChange({ day: chosen })}
          onClear={() => onChange({ day: null })}
        />
      )}
      <div
        ref={scroller}
        className="pv-timeline__scroll"
        tabIndex={-1}
        data-scrolls-page={isWide && !selectedId ? '' : undefined}
      >
        {/* While one types, the list changes without a word. */}
        <p className="pv-sr-only" role="status">
          {(search.trim() || day) &&
            !list.isWaiting &&
            t('timeline.dayCount', { n: list.shown.length, count: list.shown.length })}
        </p>
        <NothingToShow list={list} search={search} day={day} />
        <MomentTimeline
          sections={sections}
          selectedId={selectedId}
          desktop={isWide}
          aiTitles={aiTitles}
          query={list.query}
          passages={list.passages}
          onOpen={open}
          onDelete={setUnwanted}
        />
        <ListEnd key={list.readCount} list={list} />
      </div>
      <DeleteMomentDialog
        moment={unwanted}
        onDeleted={onDeleted}
        onClose={(moment) => setUnwanted((present) => (present === moment ? null : present))}
      />
    </section>
  );
}
