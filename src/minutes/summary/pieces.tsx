// What the sections of a summary are built from.
import { Children, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { InlineMarkdown } from '../../core/ui/Markdown';
import { toneClassForName } from '../../core/ui/tone';
import { firstCharacter } from '../../core/util/text';

export type ChipTone = 'muted' | 'brand' | 'warn' | 'danger' | 'blue';

export function SummaryChip({ tone = 'muted', children }: { tone?: ChipTone; children: ReactNode }) {
  return <span className={`pv-summary-chip pv-summary-chip--${tone}`}>{children}</span>;
}

/** A person has one colour in all sections, so that the eye finds everything that is theirs. */
export function PersonChip({ name, label }: { name: string; label?: string }) {
  const { t } = useTranslation();
  const caption = label ?? t('summary.assignee');
  return (
    <span
      className={`pv-summary-chip pv-person-chip ${toneClassForName(name)}`}
      data-initial={firstCharacter(name).toUpperCase()}
    >
      {/* One text also for who copies it. */}
      <span>
        {caption && <span className="pv-person-chip__label">{caption} </span>}
        <span className="pv-person-chip__name">{name}</span>
      </span>
    </span>
  );
}

/** A row of chips; nothing when there are none. */
export function ChipRow({ children }: { children: ReactNode }) {
  return Children.toArray(children).length > 0 && <div className="pv-summary-chips">{children}</div>;
}

export function SummaryCallout({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="pv-summary-callout">
      <strong>{label}</strong> {children}
    </div>
  );
}

export function SummaryNote({ label, children }: { label?: string; children: ReactNode }) {
  return (
    <div className="pv-summary-note">
      {label && <span className="pv-summary-note__label">{label} </span>}
      {children}
    </div>
  );
}

export function DividedList({ children }: { children: ReactNode }) {
  return (
    <ul className="pv-summary-list">
      {Children.map(children, (child) => (
        <li>{child}</li>
      ))}
    </ul>
  );
}

export function KeyPointList({ points }: { points: readonly string[] }) {
  if (points.length === 0) return null;
  return (
    <ul className="pv-summary-points">
      {points.map((point, index) => (
        <li key={index}>
          <InlineMarkdown text={point} />
        </li>
      ))}
    </ul>
  );
}

export function TaskProgressBar({ value, total }: { value: number; total: number }) {
  const percent = total === 0 ? 0 : Math.min(100, Math.max(0, (value * 100) / total));
  return (
    <div className="pv-summary-progress" aria-hidden="true">
      <div style={{ width: `${percent}%` }} />
    </div>
  );
}

/** An item whose first column holds a sign: a number, a check mark, a face. */
export function Marked({ mark, children }: { mark: ReactNode; children: ReactNode }) {
  return (
    <div className="pv-summary-marked">
      {mark}
      <div className="pv-summary-marked__body">{children}</div>
    </div>
  );
}

/** A small disc with a number, a letter or an icon. */
export function Disc({ accent = false, children }: { accent?: boolean; children: ReactNode }) {
  return <span className={`pv-summary-disc ${accent ? 'is-accent' : ''}`}>{children}</span>;
}
