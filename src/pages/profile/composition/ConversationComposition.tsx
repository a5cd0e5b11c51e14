// What the user's speaking served, month by month.
import { ChevronLeft, ChevronRight, MessagesSquare, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConversationCompositionRecord, ConversationFunction } from '../../../api/records/activity';
import { api } from '../../../core/http/api';
import { userTimeZone } from '../../../core/time/zones';
import { Button } from '../../../core/ui/Button';
import { IconButton } from '../../../core/ui/IconButton';
import { Spinner } from '../../../core/ui/Spinner';
import { useLoad } from '../../../core/ui/useLoad';
import { useNow } from '../../../core/ui/useNow';
import './composition.css';
import { CompositionRing, EmptyRing } from './CompositionRing';
import {
  conversationFunctions,
  formatExpressionDuration,
  functionLooks,
  largestShare,
} from './functionShares';
import { monthKey, monthLabel, shiftMonth } from './months';

/**
 * The chosen month is the only state held here, and the load is keyed by it. An error takes the
 * place of the content even when an earlier month's value is still held, and a load that succeeds
 * without a composition shows the empty ring instead of a legend full of zeros.
 */
export function ConversationComposition() {
  const { t } = useTranslation();
  // Read once, at the first render, so that later renders don't move the user off the month they
  // went to.
  const [month, setMonth] = useState(() => monthKey(new Date()));
  // The result carries the month it was asked for, because with keepLast the value on screen can
  // still be the previous one while the month in the header has already changed. Keyed by its own
  // month, the content below is replaced when the data arrives, not when the button is pressed.
  const { value, loading, error, reload } = useLoad(
    month,
    async () => ({
      month,
      composition: await api.getConversationComposition({ month, time_zone: userTimeZone() }),
    }),
    { keepLast: true },
  );
  // While loading, inert keeps the old month's legend from taking presses or focus under the new
  // month's name.
  return (
    <section className="pv-card pv-composition" aria-labelledby="conversation-composition">
      <header className="pv-composition__head">
        <span className="pv-summary-icon">
          <MessagesSquare size={16} aria-hidden="true" />
        </span>
        <h2 id="conversation-composition" className="pv-h3">
          {t('profile.composition.title')}
        </h2>
        <MonthSwitcher month={month} onChange={setMonth} />
      </header>
      <div className="pv-composition__body" aria-busy={loading}>
        {loading && <Spinner size={20} />}
        {error && <Unavailable onRetry={reload} />}
        {/* While the next month is on its way, the last one holds its place, so that the page doesn't jump. */}
        {value && !error && (
          <div className="pv-composition__month" inert={loading}>
            {value.composition ? (
              <Composition key={value.month} composition={value.composition} />
            ) : (
              <NothingSaid />
            )}
          </div>
        )}
      </div>
    </section>
  );
}

/**
 * Holds no month itself: a press hands the parent a shifted key, such as 2025-12 for one step back
 * from 2026-01. Going back has no limit here, going forward ends at the current month.
 */
function MonthSwitcher({ month, onChange }: { month: string; onChange: (month: string) => void }) {
  const { t } = useTranslation();
  // Keys have the year first and a two-digit month, so comparing them as text gives calendar
  // order: '2025-12' is below '2026-01'.
  const currentMonth = monthKey(useNow());
  return (
    <div className="pv-composition__months">
      <IconButton
        label={t('profile.composition.previousMonth')}
        onClick={() => onChange(shiftMonth(month, -1))}
      >
        <ChevronLeft size={18} aria-hidden="true" />
      </IconButton>
      <span className="pv-clock" aria-live="polite">
        {monthLabel(month)}
      </span>
      <IconButton
        label={t('profile.composition.nextMonth')}
        disabled={month >= currentMonth}
        onClick={() => onChange(shiftMonth(month, 1))}
      >
        <ChevronRight size={18} aria-hidden="true" />
      </IconButton>
    </div>
  );
}

/**
 * Its parent's key mounts it anew for another month, which lets the selection start over from that
 * month's own shares. Ring and legend share the selection: a press in the legend marks the segment
 * and changes the duration line beneath.
 */
function Composition({ composition }: { composition: ConversationCompositionRecord }) {
  const { t } = useTranslation();
  const { function_shares: shares, expression_duration_ms } = composition;
  // Counts only at mount. With shares of 20, 50 and 30 per cent, the function with 50 starts out
  // selected. An empty list has no largest share, so a fixed function steps in and the detail line
  // still has a name to show.
  const [selected, select] = useState<ConversationFunction>(
    largestShare(shares)?.function ?? 'information_organization',
  );
  // Undefined for a function that the record leaves out. The legend turns that into 0% and a
  // duration of zero, so it can list every function although the ring draws only those above zero.
  const shareOf = (name: ConversationFunction) => shares.find((share) => share.function === name);
  const nameOf = (name: ConversationFunction) => t(`profile.composition.functions.${name}`);
  return (
    <div className="pv-composition__content">
      <CompositionRing shares={shares} selected={selected} />
      <div className="pv-composition__legend">
        <p className="pv-composition__total">
          {t('profile.composition.expressionDuration', {
            duration: formatExpressionDuration(expression_duration_ms),
          })}
        </p>
        <ul>
          {conversationFunctions.map((name) => {
            // The ring takes its tone and sign from the same table, so a row and its segment
            // match.
            const { toneClass, Icon } = functionLooks[name];
            return (
              <li key={name}>
                <button
                  type="button"
                  className={`pv-composition__function ${toneClass}`}
                  aria-pressed={name === selected}
                  onClick={() => select(name)}
                >
                  <span className="pv-composition__swatch">
                    <Icon size={13} strokeWidth={2.4} aria-hidden="true" />
                  </span>
                  <span className="pv-truncate">{nameOf(name)}</span>
                  <span className="pv-clock">{shareOf(name)?.percent ?? 0}%</span>
                </button>
              </li>
            );
          })}
        </ul>
        <p className="pv-composition__detail" aria-live="polite">
          {t('profile.composition.categoryDuration', {
            name: nameOf(selected),
            duration: formatExpressionDuration(shareOf(selected)?.duration_ms ?? 0),
          })}
        </p>
      </div>
    </div>
  );
}

/**
 * For a load that succeeded but brought no composition; a failed one ends in Unavailable.
 */
function NothingSaid() {
  const { t } = useTranslation();
  return (
    <div className="pv-composition__nothing">
      <EmptyRing />
      <p>{t('profile.composition.empty')}</p>
    </div>
  );
}

/**
 * The header stays in place above it, so the user can retry this month or move to another.
 */
function Unavailable({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation();
  return (
    <div className="pv-composition__nothing" role="status">
      <p>{t('profile.composition.unavailable')}</p>
      <Button type="button" size="sm" variant="secondary" onClick={onRetry}>
        <RefreshCw size={14} aria-hidden="true" />
        {t('common.retry')}
      </Button>
    </div>
  );
}
