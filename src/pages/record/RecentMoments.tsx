import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { MomentRecord } from '../../api/records/moment';
import { routes } from '../../core/routes';
import { formatTimeOrDate } from '../../core/time/format';
import { InlineRetry } from '../../core/ui/ErrorBanner';
import { Skeleton } from '../../core/ui/Skeleton';
import { useElementHeight } from '../../core/ui/useElementSize';
import { useWideViewport } from '../../core/ui/useMediaQuery';
import { MomentStatusSlot } from '../../minutes/MomentStatusSlot';
import { momentTime } from '../../recording/moments/momentTime';
import { useMomentsStore } from '../../recording/moments/momentsStore';
import { momentDisplayTitle } from '../../recording/moments/timelineTitles';
import { CaptureModeGlyph } from './capture/CaptureModeTabs';
import './recentMoments.css';

/** As in the stylesheet, with the line between two rows. */
const rowPixels = 45;
const mostRows = 12;
const leastRows = 3;
const narrowRows = 8;

export interface MomentList {
  moments: readonly MomentRecord[];
  loading: boolean;
  error: string | null;
}

interface RecentMomentsProps {
  list: MomentList;
  onReload: () => void;
  onOpen: (id: number) => void;
}

export function RecentMoments({ list, onReload, onOpen }: RecentMomentsProps) {
  const { t } = useTranslation();
  const [attach, height] = useElementHeight();
  const isWide = useWideViewport();
  const fitting = Math.floor((height + 1) / rowPixels);
  const rows = isWide ? Math.max(leastRows, Math.min(mostRows, fitting)) : narrowRows;
  return (
    <section className="pv-card pv-recent">
      <header className="pv-recent__head">
        <h2 className="pv-h3">{t('record.recent')}</h2>
        <Link className="pv-text-action" to={routes.timeline} replace={!isWide}>
          {t('common.viewAll')}
        </Link>
      </header>
      <div ref={attach} className="pv-recent__list">
        <RecentContent list={list} rows={rows} onReload={onReload} onOpen={onOpen} />
      </div>
    </section>
  );
}

function RecentContent({ list, rows, onReload, onOpen }: RecentMomentsProps & { rows: number }) {
  const { t } = useTranslation();
  const aiTitles = useMomentsStore(({ timelineAiTitles }) => timelineAiTitles);
  const { moments, loading, error } = list;
  if (moments.length > 0) {
    return moments
      .slice(0, rows)
      .map((moment) => (
        <RecentMomentRow
          key={moment.id}
          moment={moment}
          title={momentDisplayTitle(moment, aiTitles)}
          onOpen={onOpen}
        />
      ));
  }
  if (error) return <InlineRetry onRetry={onReload} />;
  if (loading) return ['a', 'b', 'c'].map((key) => <Skeleton key={key} className="pv-recent__placeholder" />);
  return <p className="pv-recent__empty">{t('record.noRecentMoments')}</p>;
}

interface RecentMomentRowProps {
  moment: MomentRecord;
  title: string;
  onOpen: (id: number) => void;
}

function RecentMomentRow({ moment, title, onOpen }: RecentMomentRowProps) {
  return (
    <div className="pv-recent__row">
      <button type="button" className="pv-recent__moment" onClick={() => onOpen(moment.id)}>
        <CaptureModeGlyph kind={moment.type} size={13} />
        <span className="pv-truncate">{title}</span>
      </button>
      <MomentStatusSlot moment={moment} />
      <time className="pv-recent__time pv-clock">{formatTimeOrDate(momentTime(moment))}</time>
    </div>
  );
}
