/*
 * Wraps a sheet's fields in a form with an error line and the cancel and save buttons. Whether a
 * save is running and what failed come from the profile store, while the caller decides when the
 * fields are fit to save and does the saving.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../../core/ui/Button';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { keepComposing } from '../../../core/util/keys';
import { useProfileStore } from '../../../memory/profile/profileStore';
import './editing.css';

interface EditFormProps {
  /**
   * The only check before saving, as noValidate turns the browser's own off.
   */
  canSave: boolean;
  saveLabel?: string;
  onSave: (form: HTMLFormElement) => void;
  onCancel: () => void;
  children: ReactNode;
}

/** The fields of a sheet that saves to the profile, with what went wrong and the way out. */
export function EditForm({ canSave, saveLabel, onSave, onCancel, children }: EditFormProps) {
  const { t } = useTranslation();
  const saving = useProfileStore((state) => state.savingResource);
  const error = useProfileStore((state) => state.goalActionError);
  return (
    <form
      className="pv-stack"
      noValidate
      onKeyDown={keepComposing}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and leave the page. The condition
        // below also holds back submits that don't come from the button.
        event.preventDefault();
        if (canSave && !saving) onSave(event.currentTarget);
      }}
    >
      {children}
      {error && <ErrorBanner message={error} />}
      <div className="pv-modal__actions">
        <Button type="button" variant="secondary" disabled={saving} onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        <Button disabled={!canSave} loading={saving}>
          {saveLabel ?? t('common.save')}
        </Button>
      </div>
    </form>
  );
}
