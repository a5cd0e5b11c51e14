// What the service proposes to remember, one row each, with the two answers to it.
import {
  AudioLines,
  CalendarDays,
  Check,
  ListTodo,
  Merge,
  Target,
  Type,
  User,
  UserRoundPlus,
  Users,
  X,
  type LucideIcon,
} from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SuggestionKind, SuggestionRecord } from '../../api/records/suggestion';
import { Button } from '../../core/ui/Button';
import { IconButton } from '../../core/ui/IconButton';
import { useReducedMotion } from '../../core/ui/reducedMotion';
import { SuggestionFacts } from './SuggestionFacts';
import type { VoiceprintName } from './acceptance';
import './suggestions.css';
import { isVoiceprintCreateSuggestion } from './suggestionTexts';
import { useNextRowFocus } from './useNextRowFocus';
import { VoiceprintNameSheet } from './VoiceprintNameSheet';

/**
 * As a `Record` over the kinds it makes the compiler ask for an icon when a kind is added. A merge
 * doesn't use it: it has an icon of its own.
 */
const kindIcons: Record<SuggestionKind, LucideIcon> = {
  profile_relation: User,
  profile_relation_edge: Users,
  user_hotword: Type,
  user_todo: ListTodo,
  schedule_event: CalendarDays,
  voiceprint: AudioLines,
  profile_goal: Target,
};

/**
 * The list doesn't remove anything itself. It reports the answers, and a row goes when the caller
 * passes `items` without it.
 */
interface SuggestionListProps {
  items: readonly SuggestionRecord[];
  /** Those that a request is running for. */
  busyIds: readonly string[];
  /** For a card or a notice beside something else. */
  compact?: boolean;
  /** Names what a suggestion would be merged into. */
  resolveTarget?: (resourceId: string) => string | undefined;
  /** With a name when the user has just given one to a voice. */
  onAccept: (item: SuggestionRecord, name?: VoiceprintName) => void;
  onDismiss: (item: SuggestionRecord) => void;
  /** Lets the user choose several, to accept them together. */
  choice?: {
    /**
     * The ids of the suggestions that are ticked. The caller keeps them, and has to pass a new set
     * for a change to show.
     */
    ids: ReadonlySet<string>;
    onToggle: (item: SuggestionRecord) => void;
  };
}

/**
 * An answer goes from the row to the list, which adds the item to it and passes it on to the
 * caller. Accepting a voice without a name takes a detour through the sheet, which is the one
 * thing the list keeps state for.
 */
export function SuggestionList({
  items,
  busyIds,
  compact = false,
  resolveTarget,
  onAccept,
  onDismiss,
  choice,
}: SuggestionListProps) {
  // The voice that waits for a name. The sheet is open as long as this is set.
  const [unnamed, setUnnamed] = useState<SuggestionRecord>();
  // `list` goes on the list element, and `noteDecision` has to hear of each answer before the
  // caller does, while `items` still contains the row.
  const [list, noteDecision] = useNextRowFocus(items);

  function accept(item: SuggestionRecord) {
    const needsName = item.kind === 'voiceprint' && !item.voiceprint?.suggested_display_name;
    // A missing name and an empty one both count. Nothing is sent yet, and no decision is noted,
    // because the user can still close the sheet and leave the suggestion as it was.
    if (needsName) {
      setUnnamed(item);
      return;
    }
    noteDecision(item);
    onAccept(item);
  }

  return (
    <>
      <ul ref={list} className={`pv-suggestions ${compact ? 'is-compact' : ''}`}>
        <AnimatePresence initial={false}>
          {items.map((item) => (
            <SuggestionRow
              key={item.suggestion_id}
              item={item}
              busy={busyIds.includes(item.suggestion_id)}
              compact={compact}
              targetName={item.target_resource_id && resolveTarget?.(item.target_resource_id)}
              onAccept={() => accept(item)}
              onDismiss={() => {
                noteDecision(item);
                onDismiss(item);
              }}
              chosen={choice?.ids.has(item.suggestion_id)}
              onToggle={() => choice?.onToggle(item)}
            />
          ))}
        </AnimatePresence>
      </ul>
      <VoiceprintNameSheet
        item={unnamed}
        onClose={() => setUnnamed(undefined)}
        onSubmit={(item, name) => {
          // `item` is the one that the sheet hands back, not the state, so clearing the state
          // first doesn't lose it.
          setUnnamed(undefined);
          noteDecision(item);
          onAccept(item, name);
        }}
      />
    </>
  );
}

interface SuggestionRowProps {
  item: SuggestionRecord;
  busy: boolean;
  compact: boolean;
  targetName: string | undefined;
  /**
   * Takes no item, unlike its namesake in the list's props: the list has already bound it.
   */
  onAccept: () => void;
  onDismiss: () => void;
  /** Undefined in a list without a choice. */
  chosen: boolean | undefined;
  /**
   * Can't be called in a list without a choice, since the checkbox is drawn only when `chosen` is
   * defined. False draws an empty checkbox.
   */
  onToggle: () => void;
}

/** What has been decided folds up, so that the next row doesn't jump under the pointer. */
const rowMotion = {
  initial: { height: 0, opacity: 0 },
  animate: { height: 'auto', opacity: 1 },
  exit: { height: 0, opacity: 0 },
};

/**
 * While `busy`, the accept button shows that it is loading, and the checkbox and the dismiss
 * button are disabled, so that no second answer is given to the same suggestion. A row that has
 * left `items` stays mounted until it has folded up, because `AnimatePresence` holds it back.
 */
function SuggestionRow({
  item,
  busy,
  compact,
  targetName,
  onAccept,
  onDismiss,
  chosen,
  onToggle,
}: SuggestionRowProps) {
  const { t } = useTranslation();
  // Sets the duration to 0 instead of taking the animation away: the row still passes through the
  // same states, but at once.
  const isStill = useReducedMotion();
  // Made per row, because several rows are on the page together. Through it a screen reader can
  // tell which suggestion a checkbox or button belongs to.
  const textId = useId();
  const isMerge = item.action === 'merge_into_resource';
  // Makes the row more prominent in the compact form: it is wider, its accept button is the
  // primary one, and both answers are written out. In the full form it changes just the icon on
  // the accept button.
  const isNewVoice = isVoiceprintCreateSuggestion(item);
  // A merge goes before the kind, so a person to be merged shows the merge icon and not the one
  // for `profile_relation`.
  const Icon = isMerge ? Merge : kindIcons[item.kind];
  const AcceptIcon = isNewVoice ? UserRoundPlus : Check;
  const acceptLabel = isMerge ? t('suggestions.acceptMerge') : t(`suggestions.acceptAction.${item.kind}`);
  // A compact row shows the accept button as a bare icon, except for a new voice. The label is
  // still given as `aria-label` and `title`, so the button never goes without a name.
  const inWords = !compact || isNewVoice;
  return (
    <motion.li
      className="pv-suggestion-row"
      {...rowMotion}
      transition={{ duration: isStill ? 0 : 0.24, ease: [0.22, 1, 0.36, 1] }}
    >
      <div
        className={`pv-suggestion is-${item.kind} ${compact && isNewVoice ? 'is-wide' : ''}`}
        data-suggestion-id={item.suggestion_id}
      >
        {chosen !== undefined && (
          <label className="pv-check pv-suggestion__choice">
            <input
              type="checkbox"
              aria-labelledby={textId}
              checked={chosen}
              disabled={busy}
              onChange={onToggle}
            />
          </label>
        )}
        <span className="pv-summary-icon pv-suggestion__icon">
          <Icon size={16} strokeWidth={2.1} aria-hidden="true" />
        </span>
        <div className="pv-suggestion__text">
          <SuggestionFacts item={item} compact={compact} targetName={targetName} titleId={textId} />
        </div>
        <div className="pv-suggestion__actions">
          <Button
            type="button"
            size="sm"
            variant={compact && isNewVoice ? 'primary' : 'secondary'}
            className={inWords ? '' : 'pv-suggestion__icon-button'}
            aria-label={acceptLabel}
            aria-describedby={textId}
            title={acceptLabel}
            loading={busy}
            onClick={onAccept}
          >
            <AcceptIcon size={16} aria-hidden="true" />
            {inWords && acceptLabel}
          </Button>
          {compact && isNewVoice ? (
            <Button type="button" size="sm" variant="ghost" disabled={busy} onClick={onDismiss}>
              <X size={16} aria-hidden="true" />
              {t('suggestions.voiceprint.dismissCreate')}
            </Button>
          ) : (
            <IconButton
              label={t('suggestions.dismiss')}
              aria-describedby={textId}
              disabled={busy}
              onClick={onDismiss}
            >
              <X size={16} aria-hidden="true" />
            </IconButton>
          )}
        </div>
      </div>
    </motion.li>
  );
}
