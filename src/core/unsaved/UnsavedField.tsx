import type { ComponentProps, FocusEventHandler } from 'react';
import { formatFullDateTime } from '../time/format';
import { TextArea, TextField } from '../ui/TextField';
import { SavedElsewhere } from './SavedElsewhere';
import type { FormFields } from './useUnsavedForm';

type TextFieldName<Fields> = {
  [Name in keyof Fields]: Fields[Name] extends string ? Name : never;
}[keyof Fields];

type FieldAttributes = Pick<
  ComponentProps<'input'>,
  'placeholder' | 'required' | 'autoFocus' | 'inputMode' | 'maxLength' | 'min' | 'step' | 'list'
>;

interface UnsavedFieldProps<Fields> extends FieldAttributes {
  fields: FormFields<Fields>;
  name: TextFieldName<Fields>;
  /** Without one, the placeholder names the field. */
  label?: string;
  kind?: 'text' | 'url' | 'number' | 'datetime-local' | 'long';
  /** Of a long one. */
  rows?: number;
  onFocus?: FocusEventHandler<HTMLInputElement | HTMLTextAreaElement>;
  /** Other fields, which follow what is typed here. */
  alsoChanges?: (value: string) => Partial<Fields>;
}

/** A field of the form, with what somebody else has written there meanwhile. */
export function UnsavedField<Fields extends object>({
  fields,
  name,
  kind = 'text',
  rows = 4,
  alsoChanges,
  ...given
}: UnsavedFieldProps<Fields>) {
  const attributes = {
    ...given,
    'aria-label': given.label ? undefined : given.placeholder,
    value: fields.form[name] as string,
    onChange: ({ target }: { target: { value: string } }) =>
      fields.change({ ...alsoChanges?.(target.value), [name]: target.value } as Partial<Fields>),
  };
  return (
    <div>
      {kind === 'long' ? <TextArea {...attributes} rows={rows} /> : <TextField {...attributes} type={kind} />}
      <SavedElsewhere fields={fields} name={name}>
        {(value) => {
          const text = value as string | undefined;
          return text && kind === 'datetime-local' ? formatFullDateTime(new Date(text)) : text;
        }}
      </SavedElsewhere>
    </div>
  );
}

/** A day without its hour reads like an empty field, and would be lost. The browser says what is missing. */
export function hasHalfTypedTime(form: HTMLElement): boolean {
  const halfTyped = form.querySelector<HTMLInputElement>('[type=datetime-local]:invalid');
  return halfTyped !== null && !halfTyped.reportValidity();
}
