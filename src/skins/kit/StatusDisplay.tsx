import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { currentLocale } from '../../core/language/i18n';
import { dateFormatter } from '../../core/time/zones';
import { useSkin, type ActiveSkin } from '../../core/ui/SkinSlot';

/** The strip in the header that tells the day. It is laid out three times and shown once: no timers, no ids. */
export function StatusDisplay({ className, children }: { className: string; children: ReactNode }) {
  return (
    <aside className={`pv-status ${className}`} role="note" aria-label="Parlevo">
      {children}
    </aside>
  );
}

interface DayStatusProps {
  /** The mark is styled as `<className>__mark`, the sign as `<className>__sign`. */
  className: string;
  mark?: ReactNode;
  signs: Record<ActiveSkin['appearance'], string>;
  signLanguage?: string;
  month?: 'short' | 'long';
}

/** The day between the skin's mark and its sign for day or night. */
export function DayStatus({ className, mark, signs, signLanguage, month }: DayStatusProps) {
  const { appearance } = useSkin();
  return (
    <StatusDisplay className={className}>
      <span className={`${className}__mark`} aria-hidden="true">
        {mark}
      </span>
      <StatusDate month={month} />
      <span className={`${className}__sign`} lang={signLanguage} aria-hidden="true">
        {signs[appearance]}
      </span>
    </StatusDisplay>
  );
}

export function StatusDate({ month = 'short' }: { month?: 'short' | 'long' }) {
  // For the new words when the language changes.
  useTranslation();
  const { day, words } = today(month);
  return <time dateTime={day}>{words}</time>;
}

function today(month: 'short' | 'long') {
  const now = new Date();
  return {
    // Swedish writes days as machines do: 2026-03-05.
    day: now.toLocaleDateString('sv'),
    words: dateFormatter(currentLocale(), { month, day: 'numeric' }).format(now),
  };
}
