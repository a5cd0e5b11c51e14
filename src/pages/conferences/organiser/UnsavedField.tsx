import { useTranslation } from 'react-i18next';
import { SavedElsewhere } from '../../../core/unsaved/SavedElsewhere';
import type { FormFields } from '../../../core/unsaved/useUnsavedForm';
import { formatFullDateTime } from '../../../core/time/format';
import { TextArea, TextField } from '../../../core/ui/TextField';
import { changedFields } from '../../../core/unsaved/unsavedForm';

type TextFieldName<Fields> = {
  [Name in keyof Fields]: Fields[Name] extends string ? Name : never;
}[keyof Fields];

interface UnsavedFieldProps<Fields> {
  fields: FormFields<Fields>;
  name: TextFieldName<Fields>;
  label: string;
  kind?: 'text' | 'url' | 'datetime-local' | 'long';
  required?: boolean;
  onFocus?: () => void;
  /** Other fields, which follow what is typed here. */
  alsoChanges?: (value: string) => Partial<Fields>;
}

/** A field of the form, with what somebody else has written there meanwhile. */
export function UnsavedField<Fields extends object>({
  fields,
  name,
  label,
  kind = 'text',
  required,
  onFocus,
  alsoChanges,
}: UnsavedFieldProps<Fields>) {
  const attributes = {
    label,
    required,
    onFocus,
    value: fields.form[name] as string,
    onChange: ({ target }: { target: { value: string } }) =>
      fields.change({ ...alsoChanges?.(target.value), [name]: target.value } as Partial<Fields>),
  };
  return (
    <div className="pv-unsaved-field">
      {kind === 'long' ? <TextArea {...attributes} rows={4} /> : <TextField {...attributes} type={kind} />}
      <SavedElsewhere fields={fields} name={name}>
        {(value) => {
          const text = value as string | undefined;
          return text && kind === 'datetime-local' ? formatFullDateTime(new Date(text)) : text;
        }}
      </SavedElsewhere>
    </div>
  );
}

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

/** A day without its hour reads like an empty field, and would be lost. The browser says what is missing. */
export function hasHalfTypedTime(form: HTMLElement): boolean {
  const halfTyped = form.querySelector<HTMLInputElement>('[type=datetime-local]:invalid');
  return halfTyped !== null && !halfTyped.reportValidity();
}
