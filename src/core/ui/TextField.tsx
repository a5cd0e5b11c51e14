import { useId, type ComponentProps, type ReactNode } from 'react';

interface FieldProps {
  label?: ReactNode;
  /** What is wrong with the value, in words; it marks the field as invalid. */
  error?: string;
}

export function TextField({
  label,
  error,
  className = '',
  ...attributes
}: FieldProps & ComponentProps<'input'>) {
  const field = useField(attributes, error);
  return (
    <Field id={field.id} label={label} error={error}>
      <input {...attributes} {...field} className={inputClass(error, className)} />
    </Field>
  );
}

export function TextArea({
  label,
  error,
  className = '',
  ...attributes
}: FieldProps & ComponentProps<'textarea'>) {
  const field = useField(attributes, error);
  return (
    <Field id={field.id} label={label} error={error}>
      <textarea {...attributes} {...field} className={inputClass(error, `pv-input--area ${className}`)} />
    </Field>
  );
}

function Field({ id, label, error, children }: FieldProps & { id: string; children: ReactNode }) {
  return (
    <div className="pv-field">
      {label && (
        <label htmlFor={id} className="pv-label">
          {label}
        </label>
      )}
      {children}
      {error && (
        <p id={errorId(id)} className="pv-field-error">
          {error}
        </p>
      )}
    </div>
  );
}

type FieldAttributes = Pick<ComponentProps<'input'>, 'id' | 'aria-describedby' | 'aria-invalid'>;

/** The attributes that tie an input to its label and, with an error, to the line that explains it. */
function useField(given: FieldAttributes, error: string | undefined): FieldAttributes & { id: string } {
  const ownId = useId();
  const id = given.id ?? ownId;
  if (!error)
    return { id, 'aria-describedby': given['aria-describedby'], 'aria-invalid': given['aria-invalid'] };
  const describedBy = [given['aria-describedby'], errorId(id)].filter(Boolean).join(' ');
  return { id, 'aria-describedby': describedBy, 'aria-invalid': true };
}

function errorId(id: string): string {
  return `${id}-error`;
}

function inputClass(error: string | undefined, className: string): string {
  return `pv-input ${error ? 'pv-input--invalid' : ''} ${className}`;
}
