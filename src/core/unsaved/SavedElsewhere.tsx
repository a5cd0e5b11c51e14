import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { isSameValue } from './unsavedForm';
import type { FormFields } from './useUnsavedForm';

interface SavedElsewhereProps<Fields, Name extends keyof Fields> {
  fields: FormFields<Fields>;
  name: Name;
  /** Writes the value out; a text stands for itself. */
  children?: (value: Fields[Name] | undefined) => ReactNode;
}

/** Below a field of the form: what another window has saved there meanwhile, to take it over. */
export function SavedElsewhere<Fields extends object, Name extends keyof Fields>({
  fields: { form, elsewhere, change },
  name,
  children = (value) => value as ReactNode,
}: SavedElsewhereProps<Fields, Name>) {
  const { t } = useTranslation();
  const value = elsewhere[name];
  if (!(name in elsewhere) || isSameValue(value, form[name])) return null;
  return (
    <p className="pv-saved-elsewhere">
      {t('common.savedElsewhere')} <q>{children(value) || '–'}</q>{' '}
      <button
        type="button"
        className="pv-text-action"
        onClick={() => change({ [name]: value } as unknown as Partial<Fields>)}
      >
        {t('common.takeElsewhere')}
      </button>
    </p>
  );
}
