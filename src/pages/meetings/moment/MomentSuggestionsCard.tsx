// What the service has found in this moment, one suggestion after the other.
import { Sparkles, UserRoundPlus } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useReducedMotion } from '../../../core/ui/reducedMotion';
import { SuggestionList } from '../../../memory/suggestions/SuggestionList';
import { useSuggestionStore } from '../../../memory/suggestions/suggestionStore';
import { isVoiceprintCreateSuggestion } from '../../../memory/suggestions/suggestionTexts';
import { useSuggestionActions } from '../../../memory/suggestions/useSuggestionActions';
import { loadFound, useFirstFound } from './foundInMoment';
import './momentSuggestions.css';

/**
 * Shows only the first suggestion for the moment. The card keeps no list of its own: when the
 * store yields another first item, its suggestion_id as key makes the old one fade out and the new
 * one come in.
 */
export function MomentSuggestionsCard({ momentId }: { momentId: number }) {
  const { t } = useTranslation();
  const isStill = useReducedMotion();
  const busyIds = useSuggestionStore((state) => state.busySuggestionIds);
  const item = useFirstFound(momentId);
  /** Found just now, perhaps while the minutes were being written. */
  const news = useSuggestionStore(({ suggestionNotice }) =>
    suggestionNotice?.momentId === momentId ? suggestionNotice : undefined,
  );
  // accept takes a list of suggestions and, if a name was given, a map from the suggestion's id to
  // that name.
  const { accept, dismiss, confirmDialog } = useSuggestionActions();

  // Loads when the card appears and again whenever a new notice for this moment arrives. Only with
  // a notice does it ask for a reset.
  useEffect(() => {
    if (momentId > 0) loadFound(momentId, { reset: news !== undefined });
  }, [momentId, news]);

  // The dialog is returned even without an item, or an open question could vanish together with
  // the last suggestion.
  if (!item) return confirmDialog;
  // A new voice changes the icon, the heading and the hint; the suggestion itself is drawn the
  // same way.
  const isNewVoice = isVoiceprintCreateSuggestion(item);
  const Icon = isNewVoice ? UserRoundPlus : Sparkles;
  // Carries the moment's id, so that aria-labelledby finds the heading of this very card.
  const headingId = `moment-suggestions-${momentId}`;
  return (
    <section className="pv-card-soft pv-found" data-moment-suggestions="" aria-labelledby={headingId}>
      <header className="pv-found__head">
        <Icon size={17} aria-hidden="true" />
        <h3 id={headingId}>
          {t(isNewVoice ? 'detail.voiceprintSuggestionTitle' : 'detail.suggestionsTitle')}
        </h3>
        <p>{t(isNewVoice ? 'detail.voiceprintSuggestionHint' : 'detail.suggestionsHint')}</p>
      </header>
      <AnimatePresence initial={false} mode="popLayout">
        <motion.div
          key={item.suggestion_id}
          initial={{ opacity: 0, y: 6 }}
          animate={{ opacity: 1, y: 0 }}
          exit={{ opacity: 0, y: -6 }}
          transition={{ duration: isStill ? 0.1 : 0.2, ease: [0.22, 1, 0.36, 1] }}
        >
          <SuggestionList
            compact
            items={[item]}
            busyIds={busyIds}
            onAccept={(suggestion, name) =>
              void accept([suggestion], name && { [suggestion.suggestion_id]: name })
            }
            onDismiss={(suggestion) => void dismiss(suggestion)}
          />
        </motion.div>
      </AnimatePresence>
      {confirmDialog}
    </section>
  );
}
