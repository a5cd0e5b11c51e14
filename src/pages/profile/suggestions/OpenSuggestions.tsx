/*
 * Lists the open suggestions and lets the user accept or dismiss one, or tick several and accept
 * them together. The ticks live here as ids, the records come from the parent, and the answers go
 * out through the shared actions. Accepting several returns reasons for those that were skipped,
 * which become a notice above the list.
 */
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SuggestionRecord, SuggestionSkipReason } from '../../../api/records/suggestion';
import { Button } from '../../../core/ui/Button';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { SuggestionList } from '../../../memory/suggestions/SuggestionList';
import { useSuggestionStore } from '../../../memory/suggestions/suggestionStore';
import { suggestionTitle } from '../../../memory/suggestions/suggestionTexts';
import type { useSuggestionActions } from '../../../memory/suggestions/useSuggestionActions';

/**
 * Keeps its own copy of the title, so the notice can still name a suggestion after it has left the
 * items.
 */
interface SkippedSuggestion {
  id: string;
  title: string;
  reason: SuggestionSkipReason;
}

interface OpenSuggestionsProps {
  items: readonly SuggestionRecord[];
  actions: ReturnType<typeof useSuggestionActions>;
}

/** To be answered one by one, or several at once. */
export function OpenSuggestions({ items, actions }: OpenSuggestionsProps) {
  const busyIds = useSuggestionStore((state) => state.busySuggestionIds);
  // Undefined until a profile is there; the lookup of a target's name then gives undefined too.
  const relations = useProfileStore((state) => state.profile?.relations);
  // May still hold ids of suggestions that are gone. Count, busy state and accepting therefore go
  // by chosen, which is filtered from the current items.
  const [chosenIds, setChosenIds] = useState<ReadonlySet<string>>(new Set());
  const [skipped, setSkipped] = useState<readonly SkippedSuggestion[]>([]);
  const list = useRef<HTMLElement>(null);
  // What has been decided, here or elsewhere, is no longer chosen.
  const chosen = items.filter(({ suggestion_id }) => chosenIds.has(suggestion_id));

  // Set.delete tells whether the id was there, so one call both removes it and decides whether to
  // add it. The copy is needed because React ignores a state update with the same Set object.
  function toggle({ suggestion_id: id }: SuggestionRecord) {
    const ids = new Set(chosenIds);
    if (!ids.delete(id)) ids.add(id);
    setChosenIds(ids);
  }

  async function acceptChosen() {
    // An earlier notice goes away before the new request starts, so old reasons never stand beside
    // a running one.
    setSkipped([]);
    // Takes the choice as it was at the click; ticks changed during the wait affect neither the
    // request nor the notice.
    const reasons = await actions.acceptSeveral(chosen);
    // The button that had the focus goes with the choice.
    if (document.activeElement === document.body)
      list.current?.querySelector('input')?.focus({ preventScroll: true });
    // Items without a reason are left out: with three chosen and a reason for one, the notice has
    // one line. With no reasons the array is empty and no notice appears.
    setSkipped(
      chosen.flatMap((item) => {
        const reason = reasons.get(item.suggestion_id);
        return reason ? [{ id: item.suggestion_id, title: suggestionTitle(item), reason }] : [];
      }),
    );
  }

  // The notice stands outside the check for items, so it remains visible when the list has run
  // empty.
  return (
    <>
      {skipped.length > 0 && <SkippedNotice skipped={skipped} onClose={() => setSkipped([])} />}
      {items.length > 0 && (
        <section ref={list} className="pv-card pv-suggestions-page__list">
          <ChoiceBar
            total={items.length}
            chosen={chosen.length}
            busy={chosen.some(({ suggestion_id }) => busyIds.includes(suggestion_id))}
            onChooseAll={(all) => setChosenIds(new Set(all ? items.map((item) => item.suggestion_id) : []))}
            onAccept={() => void acceptChosen()}
          />
          <SuggestionList
            items={items}
            busyIds={busyIds}
            resolveTarget={(id) => relations?.find(({ relation_id }) => relation_id === id)?.person_name}
            onAccept={(item, name) => void actions.accept([item], name && { [item.suggestion_id]: name })}
            onDismiss={(item) => void actions.dismiss(item)}
            choice={{ ids: chosenIds, onToggle: toggle }}
          />
        </section>
      )}
    </>
  );
}

interface ChoiceBarProps {
  total: number;
  chosen: number;
  busy: boolean;
  onChooseAll: (all: boolean) => void;
  onAccept: () => void;
}

/**
 * Rendered only when there are items, so total is at least 1 and an empty choice can't pass for a
 * full one.
 */
function ChoiceBar({ total, chosen, busy, onChooseAll, onAccept }: ChoiceBarProps) {
  const { t } = useTranslation();
  return (
    <div className="pv-suggestions-page__choice">
      <label className="pv-check">
        <input
          ref={(box) => {
            // The mixed state is a DOM property without an HTML attribute, so it has to be set
            // through the ref. This function is new on each render, which makes React call it
            // again with the current counts: 2 of 5 is mixed, 0 or 5 of 5 is not.
            if (box) box.indeterminate = chosen > 0 && chosen < total;
          }}
          type="checkbox"
          checked={chosen === total}
          onChange={({ target }) => onChooseAll(target.checked)}
        />
        {chosen > 0 ? t('settings.hotwordRecommendationsSelected', { n: chosen }) : t('suggestions.kind.all')}
      </label>
      {chosen > 0 && (
        <Button type="button" size="sm" loading={busy} onClick={onAccept}>
          {t('suggestions.accept')}
        </Button>
      )}
    </div>
  );
}

function SkippedNotice({ skipped, onClose }: { skipped: readonly SkippedSuggestion[]; onClose: () => void }) {
  const { t } = useTranslation();
  return (
    <section className="pv-notice pv-suggestions-page__skipped" role="status">
      <h2 className="pv-h3">{t('suggestions.notAccepted')}</h2>
      <ul>
        {skipped.map(({ id, title, reason }) => (
          <li key={id}>
            <strong>{title}</strong>
            <span>{t(`suggestions.skip.${reason}`)}</span>
          </li>
        ))}
      </ul>
      <Button type="button" size="sm" variant="secondary" onClick={onClose}>
        {t('common.done')}
      </Button>
    </section>
  );
}
