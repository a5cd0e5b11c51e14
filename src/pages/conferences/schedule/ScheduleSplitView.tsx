/*
 * Shows one day's sessions as a list and, where there is room, a preview of the selected one
 * beside it. The measured width decides between the two forms. The selection is held here: the
 * list reports a press, and both the list and the preview get the result.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { useElementWidth } from '../../../core/ui/useElementSize';
import { ScheduleTimeline } from './ScheduleTimeline';
import { SessionPreviewPane } from './SessionPreviewPane';

/** From here on there is room for a preview beside the list. */
const splitWidth = 860;

interface ScheduleSplitViewProps {
  slug: string;
  shown: ConferenceSessionRecord[];
  /** Those of the whole day. */
  sessions: ConferenceSessionRecord[];
  now: Date;
  timeZone: string;
  /** The day in a few words. */
  about: string;
  /** There are more than are shown. */
  onExpand?: () => void;
}

export function ScheduleSplitView(props: ScheduleSplitViewProps) {
  const { slug, shown, sessions, now, timeZone, about, onExpand } = props;
  const { t } = useTranslation();
  // Measures this element and not the window, so the split follows the space the page really
  // leaves it.
  const [measure, width] = useElementWidth();
  const isSplit = width >= splitWidth;
  const [selectedId, setSelectedId] = useState<number>();
  // Looks in the whole day first, so a selected session keeps its place even when the collapsed
  // list leaves it out. After a change of day the old id finds nothing, and the live session or
  // the first one shown takes over. Its id is then stored during the render; the next pass finds
  // it at once, which ends the repetition. An empty day selects nothing.
  const selected =
    sessions.find(({ session_id }) => session_id === selectedId) ??
    sessions.find(({ live }) => live) ??
    shown[0];
  // It stays selected when another one goes live: somebody may be reading.
  if (selected && selected.session_id !== selectedId) setSelectedId(selected.session_id);

  return (
    <div ref={measure}>
      {about && <p className="pv-schedule__about">{about}</p>}
      <div className={`pv-schedule-split ${isSplit ? 'is-split' : ''}`}>
        <div className="pv-schedule-split__list">
          <ScheduleTimeline
            slug={slug}
            sessions={shown}
            now={now}
            timeZone={timeZone}
            isSplit={isSplit}
            selectedId={selected?.session_id}
            onSelect={setSelectedId}
          />
          {onExpand && (
            <button
              type="button"
              className="pv-button pv-button--secondary pv-schedule__all"
              onClick={onExpand}
            >
              {t('conference.showAllOfDay', { n: sessions.length })}
            </button>
          )}
        </div>
        {isSplit && <SessionPreviewPane slug={slug} session={selected} timeZone={timeZone} />}
      </div>
    </div>
  );
}
