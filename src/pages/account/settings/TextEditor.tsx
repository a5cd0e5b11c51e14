/*
 * Edits one short text in place, with save and cancel. The field works on its own copy of the
 * text; submitting trims it, passes it to onSave and closes the editor when that succeeds, while a
 * failure puts its message at the field and keeps what was typed.
 */
import { useState, type FormEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { Button } from '../../../core/ui/Button';
import { TextField } from '../../../core/ui/TextField';
import { isEscape, keepComposing } from '../../../core/util/keys';

interface TextEditorProps {
  /** Names the field for screen readers. */
  label: string;
  text: string;
  maxLength: number;
  /** Gets another text than before. When it fails, the editor stays open and says why. */
  onSave: (text: string) => Promise<void>;
  onClose: () => void;
}

/** Takes the place of a short text while that is being changed. */
export function TextEditor({ label, text: before, maxLength, onSave, onClose }: TextEditorProps) {
  const { t } = useTranslation();
  // Taken from the prop at mount only, so a new text from the parent does not replace what is
  // being typed.
  const [text, setText] = useState(before);
  const [error, setError] = useState('');
  const [saving, setSaving] = useState(false);
  const wanted = text.trim();

  async function save(event: FormEvent) {
    event.preventDefault();
    if (!wanted || saving) return;
    // Nothing but outer blanks was added, or nothing at all, so it closes without a request.
    if (wanted === before) return onClose();
    setSaving(true);
    setError('');
    try {
      await onSave(wanted);
      onClose();
    } catch (failure) {
      setError(apiErrorMessage(failure));
    } finally {
      setSaving(false);
    }
  }

  return (
    <form
      className="pv-settings__editor"
      onSubmit={(event) => void save(event)}
      onKeyDown={(event) => {
        keepComposing(event);
        // While a save is under way Escape does nothing, like the disabled cancel button, so the
        // editor is still there to show a failure.
        if (isEscape(event) && !saving) onClose();
      }}
    >
      <TextField
        aria-label={label}
        autoComplete="off"
        autoFocus
        maxLength={maxLength}
        value={text}
        error={error}
        onChange={({ target }) => {
          setText(target.value);
          setError('');
        }}
      />
      <Button loading={saving} disabled={!wanted}>
        {t('common.save')}
      </Button>
      <Button type="button" variant="ghost" disabled={saving} onClick={onClose}>
        {t('common.cancel')}
      </Button>
    </form>
  );
}
