import { useTranslation } from 'react-i18next';
import { changedFields } from '../../../core/unsaved/unsavedForm';
import type { FormFields } from '../../../core/unsaved/useUnsavedForm';

/** For a form that opened with a draft, as long as something of it isn't saved. */
export function EditsRestored<Fields extends object>({ fields }: { fields: FormFields<Fields> }) {
  const { t } = useTranslation();
  if (changedFields(fields.loaded, fields.form).length === 0) return null;
  return (
    <p className="pv-edits-restored" role="status">
      {t('common.editsRestored')}
    </p>
  );
}
