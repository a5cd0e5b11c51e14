/*
 * Binds a row of chips to one field of an unsaved form: the chips read the field's value and write
 * a press back as a change of that field alone. The same label function words the chips and the
 * value saved elsewhere.
 */
import { SavedElsewhere } from '../../../core/unsaved/SavedElsewhere';
import type { FormFields } from '../../../core/unsaved/useUnsavedForm';
import { ChoiceChips } from './ChoiceChips';

/**
 * Name and Value are tied together below, so only a field that holds such a value fits.
 */
interface EditChoiceProps<Fields, Name extends keyof Fields, Value extends string> {
  fields: FormFields<Fields>;
  name: Name;
  caption: string;
  values: readonly Value[];
  labelOf: (value: Value) => string;
}

/** A choice of the form, with what another window has saved there meanwhile. */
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
