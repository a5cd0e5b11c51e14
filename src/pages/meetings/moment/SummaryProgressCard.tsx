/*
 * Tells how far the making of a moment's minutes has come or, while the moment is still being
 * recorded, links to the recorder instead. The progress is handed in and may be missing; the title
 * and a bar without a number are shown then. Embedded in another pane, the card goes without its
 * card class and its spinner.
 */
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { MomentProgressView } from '../../../api/records/shared';
import { routes } from '../../../core/routes';
import { Spinner } from '../../../core/ui/Spinner';
import { useIsRecorded } from '../../../recording/recorder/recorderStore';

/** So that a beginning can be seen. */
const leastFilledPercent = 6;

interface SummaryProgressProps {
  momentId: number;
  /** None until the service has told anything. */
  progress: MomentProgressView | null | undefined;
}

export function SummaryProgressCard({
  momentId,
  progress,
  embedded = false,
}: SummaryProgressProps & { embedded?: boolean }) {
  const { t } = useTranslation();
  const classes = `pv-making ${embedded ? '' : 'pv-making--card'}`;
  // Its run has begun, too, and waits for the end.
  if (useIsRecorded(momentId))
    return (
      <div className={classes}>
        <Link className="pv-live-chip pv-making__recording" to={routes.record}>
          {t('moment.status.recording')}
        </Link>
        {t('moment.preview.recording')}
      </div>
    );
  return (
    <div className={classes}>
      <p className="pv-making__title">
        {!embedded && <Spinner size={16} />}
        <span>
          {t('detail.summaryGenerating')}
          {progress?.determinate && ` · ${progress.percent}%`}
        </span>
        {progress?.regenerating && <span className="pv-chip">{t('detail.regenerating')}</span>}
      </p>
      {progress && (
        <p className="pv-making__stage">
          {progress.stage}
          {progress.message && ` · ${progress.message}`}
        </p>
      )}
      <SummaryProgressBar progress={progress} />
    </div>
  );
}

function SummaryProgressBar({ progress }: Pick<SummaryProgressProps, 'progress'>) {
  const { t } = useTranslation();
  // Undefined unless the progress is determinate. React then leaves aria-valuenow out, which marks
  // a progressbar as indeterminate. At 2 percent the bar is filled to 6, while aria-valuenow still
  // says 2; from 6 percent on both agree.
  const percent = progress?.determinate ? progress.percent : undefined;
  return (
    <div
      className="pv-making__bar"
      role="progressbar"
      aria-label={t('detail.summaryGenerating')}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
    >
      {percent === undefined ? (
        <i className="is-indeterminate" />
      ) : (
        <i style={{ width: `${Math.max(leastFilledPercent, percent)}%` }} />
      )}
    </div>
  );
}
