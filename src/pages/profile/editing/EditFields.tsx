// The fields of a goal or a person, each with what another window has saved there meanwhile.
import type { ComponentProps } from 'react';
import { TextArea, TextField } from '../../../core/ui/TextField';
import { SavedElsewhere } from '../../../core/unsaved/SavedElsewhere';
import type { FormFields } from '../../../core/unsaved/useUnsavedForm';
import { ChoiceChips } from './ChoiceChips';

/**
 * The form supplies name, value and onChange, so callers can't pass their own and bypass it.
 */
interface EditTextProps<Fields> extends Omit<
  ComponentProps<typeof TextField>,
  'name' | 'value' | 'onChange' | 'ref'
> {
  fields: FormFields<Fields>;
  /**
   * Picks the field to read and change; it isn't handed on to the input.
   */
  name: keyof Fields;
  /** For several lines. */
  long?: boolean;
}

/** Without a label, its placeholder names it. */
export function EditText<Fields extends object>({
  fields,
  name,
  long = false,
  ...attributes
}: EditTextProps<Fields>) {
  // Spread after the caller's attributes, so the form's value and handler win. The placeholder
  // becomes the accessible name only when there is no label, which would otherwise be overridden
  // by it.
  const field = {
    'aria-label': attributes.label ? undefined : attributes.placeholder,
    value: fields.form[name] as string,
    // Sends a partial with just this field, so a keystroke here doesn't carry along values of the
    // others.
    onChange: ({ target }: { target: { value: string } }) =>
      fields.change({ [name]: target.value } as Partial<Fields>),
  };
  return (
    <div>
      {long ? (
        <TextArea rows={3} placeholder={attributes.placeholder} {...field} />
      ) : (
        <TextField {...attributes} {...field} />
      )}
      <SavedElsewhere fields={fields} name={name} />
    </div>
  );
}

interface EditChoiceProps<Fields, Name extends keyof Fields, Value extends string> {
  fields: FormFields<Fields>;
  name: Name;
  caption: string;
  values: readonly Value[];
  labelOf: (value: Value) => string;
}

/**
 * The constraint makes the named field hold a Value, so it can go to the chips without a cast. The
 * change needs one, because TypeScript widens a computed key to a plain string.
 */
export function EditChoice<
  Fields extends Record<Name, Value>,
  Name extends keyof Fields,
  Value extends string,
>({ fields, name, ...choice }: EditChoiceProps<Fields, Name, Value>) {
  return (
    <div>
      <ChoiceChips
        {...choice}
        value={fields.form[name]}
        onChange={(value) => fields.change({ [name]: value } as unknown as Partial<Fields>)}
      />
      <SavedElsewhere fields={fields} name={name}>
        {(value) => choice.labelOf(value!)}
      </SavedElsewhere>
    </div>
  );
}
