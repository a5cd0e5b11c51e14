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
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SuggestionKind, SuggestionRecord } from '../../api/records/suggestion';
import { Button } from '../../core/ui/Button';
import { IconButton } from '../../core/ui/IconButton';
import { SuggestionFacts } from './SuggestionFacts';
import type { VoiceprintName } from './suggestionStore';
import './suggestions.css';
import { isVoiceprintCreateSuggestion } from './suggestionTexts';
import { VoiceprintNameSheet } from './VoiceprintNameSheet';

const kindIcons: Record<SuggestionKind, LucideIcon> = {
  profile_relation: User,
  profile_relation_edge: Users,
  user_hotword: Type,
  user_todo: ListTodo,
  schedule_event: CalendarDays,
  voiceprint: AudioLines,
  profile_goal: Target,
};

export interface SuggestionListProps {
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
}

export function SuggestionList({
  items,
  busyIds,
  compact = false,
  resolveTarget,
  onAccept,
  onDismiss,
}: SuggestionListProps) {
  const [unnamed, setUnnamed] = useState<SuggestionRecord>();

  function accept(item: SuggestionRecord) {
    const needsName = item.kind === 'voiceprint' && !item.voiceprint?.suggested_display_name;
    if (needsName) setUnnamed(item);
    else onAccept(item);
  }

  return (
    <>
      <ul className={`pv-suggestions ${compact ? 'is-compact' : ''}`}>
        {items.map((item) => (
          <SuggestionRow
            key={item.suggestion_id}
            item={item}
            busy={busyIds.includes(item.suggestion_id)}
            compact={compact}
            targetName={item.target_resource_id && resolveTarget?.(item.target_resource_id)}
            onAccept={() => accept(item)}
            onDismiss={() => onDismiss(item)}
          />
        ))}
      </ul>
      <VoiceprintNameSheet
        item={unnamed}
        onClose={() => setUnnamed(undefined)}
        onSubmit={(item, name) => {
          setUnnamed(undefined);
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
  onAccept: () => void;
  onDismiss: () => void;
}

function SuggestionRow({ item, busy, compact, targetName, onAccept, onDismiss }: SuggestionRowProps) {
  const { t } = useTranslation();
  const isMerge = item.action === 'merge_into_resource';
  const isNewVoice = isVoiceprintCreateSuggestion(item);
  const Icon = isMerge ? Merge : kindIcons[item.kind];
  const AcceptIcon = isNewVoice ? UserRoundPlus : Check;
  const acceptLabel = isMerge ? t('suggestions.acceptMerge') : t(`suggestions.acceptAction.${item.kind}`);
  const inWords = !compact || isNewVoice;
  return (
    <li className={`pv-suggestion is-${item.kind} ${compact && isNewVoice ? 'is-wide' : ''}`}>
      <span className="pv-summary-icon pv-suggestion__icon">
        <Icon size={16} strokeWidth={2.1} aria-hidden="true" />
      </span>
      <div className="pv-suggestion__text">
        <SuggestionFacts item={item} compact={compact} targetName={targetName} />
      </div>
      <div className="pv-suggestion__actions">
        <Button
          type="button"
          size="sm"
          variant={isNewVoice ? 'primary' : 'secondary'}
          className={inWords ? '' : 'pv-suggestion__icon-button'}
          aria-label={acceptLabel}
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
          <IconButton label={t('suggestions.dismiss')} disabled={busy} onClick={onDismiss}>
            <X size={16} aria-hidden="true" />
          </IconButton>
        )}
      </div>
    </li>
  );
}
