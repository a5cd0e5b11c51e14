import { useTranslation } from 'react-i18next';
import type {
  AcceptedSuggestionRecord,
  SuggestionKind,
  SuggestionRecord,
} from '../../api/records/suggestion';
import { apiErrorMessage } from '../../core/errors/apiError';
import { useToast } from '../../core/ui/toast';
import { useConfirm } from '../../core/ui/useConfirm';
import type { SkipReasons, VoiceprintNames } from './acceptance';
import { useSuggestionStore } from './suggestionStore';

/** The store's actions as a view offers them: with toasts, and a question first. The view shows `confirmDialog`. */
export function useSuggestionActions() {
  const { t } = useTranslation();
  const showToast = useToast();
  const [confirm, confirmDialog] = useConfirm();
  const refreshing = useSuggestionStore((state) => state.refreshingSuggestions);

  /** Answers those that were accepted. */
  async function accept(
    items: readonly SuggestionRecord[],
    names?: VoiceprintNames,
  ): Promise<AcceptedSuggestionRecord[]> {
    if (items.length === 0) return [];
    try {
      const { accepted, skipped } = await useSuggestionStore.getState().acceptSuggestions(items, names);
      const [firstReason] = skipped.values();
      if (firstReason) showToast(t(`suggestions.skip.${firstReason}`), 'info');
      else if (accepted.length > 0) showToast(t('suggestions.accepted'));
      return accepted;
    } catch (failure) {
      showToast(apiErrorMessage(failure), 'error');
      return [];
    }
  }

  /** Answers why the others were not, by suggestion: a toast would be gone before anybody has read several reasons. */
  async function acceptSeveral(items: readonly SuggestionRecord[]): Promise<SkipReasons> {
    try {
      const { accepted, skipped } = await useSuggestionStore.getState().acceptSuggestions(items);
      if (accepted.length === 1) showToast(t('suggestions.accepted'));
      else if (accepted.length > 1) showToast(t('suggestions.acceptedSeveral', { n: accepted.length }));
      return skipped;
    } catch (failure) {
      showToast(apiErrorMessage(failure), 'error');
      return new Map();
    }
  }

  /** Answers whether it was dismissed. */
  async function dismiss(suggestion: SuggestionRecord): Promise<boolean> {
    const isSure = await confirm({
      title: t('suggestions.dismissConfirm'),
      confirmLabel: t('suggestions.dismiss'),
      danger: true,
    });
    if (!isSure) return false;
    try {
      await useSuggestionStore.getState().dismissSuggestion(suggestion);
      return true;
    } catch (failure) {
      showToast(apiErrorMessage(failure), 'error');
      return false;
    }
  }

  async function refresh(kinds?: SuggestionKind[]): Promise<void> {
    try {
      const warnings = await useSuggestionStore.getState().refreshSuggestions(kinds);
      if (warnings.length > 0) showToast(t('suggestions.degraded'), 'info');
      else showToast(t('suggestions.refreshed'));
    } catch (failure) {
      showToast(apiErrorMessage(failure), 'error');
    }
  }

  return { accept, acceptSeveral, dismiss, refresh, refreshing, confirmDialog };
}
