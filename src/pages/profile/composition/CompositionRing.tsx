import { MessagesSquare } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ConversationFunction, FunctionShareRecord } from '../../../api/records/activity';
import { functionLooks, largestShare, ringSegments, type RingSegment } from './functionShares';

/** In hundredths of the ring's width, and per cent of its circle. */
const middle = 50;
const radius = 39.4;
const gap = 0.9;
const iconSize = 9;
/** A narrower segment has no room for its sign; the legend shows it. */
const leastWithIcon = 7;

interface CompositionRingProps {
  shares: readonly FunctionShareRecord[];
  selected: ConversationFunction;
}

/** The month at a glance: each function has its colour and its sign, the selected one stands out. */
export function CompositionRing({ shares, selected }: CompositionRingProps) {
  const { t } = useTranslation();
  const segments = ringSegments(shares);
  const largest = largestShare(shares);
  return (
    <div className="pv-composition__ring" role="img" aria-label={t('profile.composition.chartAria')}>
      <svg viewBox="0 0 100 100" aria-hidden="true">
        {segments.map((segment) => (
          <Segment
            key={segment.function}
            segment={segment}
            isWhole={segments.length === 1}
            isSelected={segment.function === selected}
          />
        ))}
      </svg>
      <p className="pv-composition__centre">
        <strong className="pv-clock">{largest?.percent ?? 0}%</strong>
        {largest && <span>{t(`profile.composition.functions.${largest.function}`)}</span>}
      </p>
    </div>
  );
}

/** The ring that speaking will fill. */
export function EmptyRing() {
  return (
    <div className="pv-composition__ring" aria-hidden="true">
      <svg viewBox="0 0 100 100">
        <circle className="pv-composition__arc" cx={middle} cy={middle} r={radius} />
      </svg>
      <MessagesSquare size={24} />
    </div>
  );
}

interface SegmentProps {
  segment: RingSegment;
  isWhole: boolean;
  isSelected: boolean;
}

function Segment({ segment: { function: name, start, end }, isWhole, isSelected }: SegmentProps) {
  const { toneClass, Icon } = functionLooks[name];
  const space = isWhole ? 0 : gap;
  const length = Math.max(0.4, end - start - space);
  // The circle begins at nine o'clock.
  const angle = Math.PI + ((start + end) / 100) * Math.PI;
  const place = (towards: number) => middle + radius * towards - iconSize / 2;
  return (
    <g className={`${toneClass} ${isSelected ? 'is-selected' : ''}`}>
      <circle
        className="pv-composition__arc"
        cx={middle}
        cy={middle}
        r={radius}
        pathLength={100}
        strokeDasharray={`${length} ${100 - length}`}
        strokeDashoffset={-(start + space / 2)}
      />
      {end - start >= leastWithIcon && (
        <Icon x={place(Math.cos(angle))} y={place(Math.sin(angle))} size={iconSize} strokeWidth={2.2} />
      )}
    </g>
  );
}
