// What a new account finds in the place of its picture: the radar that its moments will fill, and the way to the first one.
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { routes } from '../../core/routes';
import { EmptyState } from '../../core/ui/EmptyState';
import { useHasSkinSlot } from '../../core/ui/SkinSlot';
import { pointsOf, radarPoint } from './thoughts/radar';
import { RadarWeb } from './thoughts/TopicRadar';
import './thoughts/thoughts.css';

/** Somebody's topics, as they may be one day. */
const possibleScores = [0.72, 0.5, 0.64, 0.42, 0.8, 0.56];

export function FirstDay() {
  const { t } = useTranslation();
  const hasPicture = useHasSkinSlot('empty.generic');
  return (
    <EmptyState
      title={
        <>
          {!hasPicture && <RadarSketch />}
          {t('profile.firstDayTitle')}
        </>
      }
      hint={t('profile.emptyHint')}
      action={
        <Link className="pv-button pv-button--primary" to={routes.record}>
          {t('record.startRecording')}
        </Link>
      }
    />
  );
}

function RadarSketch() {
  const corners = possibleScores.map((score, axis) => radarPoint(axis, score));
  return (
    <svg className="pv-radar-sketch" viewBox="50 50 220 220" aria-hidden="true">
      <RadarWeb />
      <polygon className="pv-radar-sketch__shape" points={pointsOf(corners)} />
      {corners.map(([x, y], axis) => (
        <circle key={axis} className="pv-radar__point" cx={x} cy={y} r={3} />
      ))}
    </svg>
  );
}
