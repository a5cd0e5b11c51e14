/*
 * Shows a moment's title as a heading that gives way to a text field when the title or the pencil
 * is clicked. The phase in MomentTitle decides which of the two is drawn. The field holds its own
 * draft, so each editing starts from the present title, and leaving without saving drops what was
 * typed. After a save the field closes once the promise of onSave resolves.
 */
import { Pencil, Sparkles } from 'lucide-react';
import { useState, type KeyboardEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { IconButton } from '../../../core/ui/IconButton';
import { TextField } from '../../../core/ui/TextField';
import { useToast } from '../../../core/ui/toast';
import { isEnter, isEscape } from '../../../core/util/keys';

interface MomentTitleProps {
  title: string;
  /** What the minutes are called; may be empty. */
  aiTitle: string;
  /**
   * Has to reject when saving fails: that keeps the field open with the typed text and brings up
   * the message.
   */
  onSave: (title: string) => Promise<void>;
}

export function MomentTitle({ title, aiTitle, onSave }: MomentTitleProps) {
  const { t } = useTranslation();
  // 'edited' looks like 'untouched' but gives the title button the focus, which a title shown for
  // the first time must not take.
  const [phase, setPhase] = useState<'untouched' | 'editing' | 'edited'>('untouched');
  const edit = () => setPhase('editing');
  if (phase === 'editing')
    return <TitleField title={title} aiTitle={aiTitle} onSave={onSave} onDone={() => setPhase('edited')} />;
  return (
    <div className="pv-moment-title">
      <h2 className="pv-h1">
        <button
          type="button"
          title={t('detail.editTitleHint')}
          // Where the field was, the keyboard goes on.
          autoFocus={phase === 'edited'}
          onClick={edit}
        >
          {title}
        </button>
      </h2>
      <IconButton label={t('common.edit')} onClick={edit}>
        <Pencil size={16} aria-hidden="true" />
      </IconButton>
    </div>
  );
}

function TitleField({ title, aiTitle, onSave, onDone }: MomentTitleProps & { onDone: () => void }) {
  const { t } = useTranslation();
  const showToast = useToast();
  const [typed, setTyped] = useState(title);
  const [isSaving, setSaving] = useState(false);

  async function save() {
    // Enter doesn't pass through the disabled button, so a second one during a save is stopped
    // here.
    if (isSaving) return;
    // Blank or unchanged text ends the editing without a request.
    if (typed.trim() === '' || typed === title) return onDone();
    setSaving(true);
    try {
      await onSave(typed.trim());
      onDone();
    } catch (failure) {
      showToast(apiErrorMessage(failure), 'error');
      // Needed only after a failure, to allow another try; after a success the field is closed.
      setSaving(false);
    }
  }

  function onKeyDown(event: KeyboardEvent) {
    if (isEnter(event)) void save();
    if (isEscape(event)) {
      // It ends the typing, and nothing around the field.
      event.preventDefault();
      onDone();
    }
  }

  return (
    <div className="pv-moment-title is-editing">
      <TextField
        // oxlint-disable-next-line jsx-a11y/no-autofocus
        autoFocus
        aria-label={t('common.edit')}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        onKeyDown={onKeyDown}
      />
      {aiTitle && (
        <button type="button" className="pv-text-action" title={aiTitle} onClick={() => setTyped(aiTitle)}>
          <Sparkles size={14} aria-hidden="true" /> {t('detail.useAiTitle')}
        </button>
      )}
      <button type="button" className="pv-text-action" disabled={isSaving} onClick={() => void save()}>
        {t('common.save')}
      </button>
      <button type="button" className="pv-text-action" onClick={onDone}>
        {t('common.cancel')}
      </button>
    </div>
  );
}
