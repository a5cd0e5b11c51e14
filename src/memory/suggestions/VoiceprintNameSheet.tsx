// Asks whose voice it is, before it is saved.
import { useState, type FormEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { SuggestionRecord } from '../../api/records/suggestion';
import { BottomSheet } from '../../core/ui/BottomSheet';
import { Button } from '../../core/ui/Button';
import { TextField } from '../../core/ui/TextField';
import { keepComposing } from '../../core/util/keys';
import { SpeakerSubjectPicker } from '../../recording/voiceprint/SpeakerSubjectPicker';
import type { VoiceprintName } from './acceptance';

/**
 * Counted in characters, and kept by the field while the user types.
 */
const longestName = 60;

interface VoiceprintNameSheetProps {
  /** The voice; the sheet is open while there is one. */
  item: SuggestionRecord | undefined;
  /**
   * Called by the sheet and by the cancel button. The caller has to clear `item`, or the sheet
   * stays open. The same goes after `onSubmit`, which doesn't close it either.
   */
  onClose: () => void;
  onSubmit: (item: SuggestionRecord, name: VoiceprintName) => void;
}

/**
 * The key gives each voice a form of its own. Without it, a form that stays mounted would keep the
 * text typed for the voice before, because `useState` reads its first value just once.
 */
export function VoiceprintNameSheet({ item, onClose, onSubmit }: VoiceprintNameSheetProps) {
  const { t } = useTranslation();
  return (
    <BottomSheet open={item !== undefined} onClose={onClose} title={t('suggestions.voiceprint.sheetTitle')}>
      {item && (
        <NameForm
          key={item.suggestion_id}
          item={item}
          onClose={onClose}
          onSubmit={(name) => onSubmit(item, name)}
        />
      )}
    </BottomSheet>
  );
}

interface NameFormProps {
  item: SuggestionRecord;
  onClose: () => void;
  onSubmit: (name: VoiceprintName) => void;
}

function NameForm({ item: { voiceprint }, onClose, onSubmit }: NameFormProps) {
  const { t } = useTranslation();
  const [text, setText] = useState(voiceprint?.suggested_display_name ?? '');
  // 'unspecified' stands for no choice, and is left out of the answer below.
  const [subject, setSubject] = useState(voiceprint?.speaker_subject ?? 'unspecified');
  // '  Guest ' becomes 'Guest', and a text of nothing but spaces becomes empty, which disables the
  // button.
  const name = text.trim();
  const sample = voiceprint?.occurrences[0]?.sample_text;

  // Without `preventDefault` the browser would send the form itself and load the page anew. The
  // name is checked here too, so that an empty one is never passed on, however the form was
  // submitted.
  function submit(event: FormEvent) {
    event.preventDefault();
    if (!name) return;
    // Spreading false adds nothing, so `speaker_subject` is absent, not undefined, when no choice
    // was made.
    onSubmit({
      suggested_display_name: name,
      ...(subject !== 'unspecified' && { speaker_subject: subject }),
    });
  }

  return (
    <form className="pv-stack" onSubmit={submit}>
      <p className="pv-muted">{t('suggestions.voiceprint.sheetHint')}</p>
      {sample && <blockquote className="pv-suggestion-sample">{sample}</blockquote>}
      <TextField
        aria-label={t('settings.vpNamePlaceholder')}
        placeholder={t('settings.vpNamePlaceholder')}
        maxLength={longestName}
        value={text}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={keepComposing}
      />
      <div className="pv-field">
        <p className="pv-label">{t('settings.vpSubjectLabel')}</p>
        <SpeakerSubjectPicker subject={subject} onChange={setSubject} />
      </div>
      <div className="pv-modal__actions">
        <Button type="button" variant="secondary" onClick={onClose}>
          {t('common.cancel')}
        </Button>
        <Button disabled={!name}>{t('suggestions.voiceprint.create')}</Button>
      </div>
    </form>
  );
}
