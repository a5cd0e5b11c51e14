// What the fields of an account are made of: an input in its frame.
import { useEffect, useId, useRef, useState, type ComponentProps, type RefObject } from 'react';
import { AuthField, errorAttributes } from './AuthField';

export interface FieldProps {
  value: string;
  onChange: (value: string) => void;
  autoFocus?: boolean;
  /** What the service found wrong with it. */
  error?: string;
}

interface EntryProps extends FieldProps, Omit<ComponentProps<'input'>, keyof FieldProps | 'ref'> {
  ref?: RefObject<HTMLInputElement | null>;
  label: string;
  /** Why the value can't be right. The browser shows it beside the field, and keeps the form from being sent. */
  fault?: string | false;
}

export function TextEntry({ ref, label, fault, error, onChange, ...attributes }: EntryProps) {
  const id = useId();
  const input = useFault(ref, fault);
  return (
    <AuthField id={id} label={label} error={error}>
      <input
        required
        {...attributes}
        {...errorAttributes(id, error)}
        ref={input}
        id={id}
        onChange={(event) => onChange(event.target.value)}
      />
    </AuthField>
  );
}

interface DigitsEntryProps extends EntryProps {
  /** How many digits are there, of how many. */
  progress: { typed: number; of: number };
  /** Finds them in the text. */
  read: (text: string) => string;
}

/** Its children stand beside the input. The text of an input method stays as it is until its word is finished. */
export function DigitsEntry({
  ref,
  label,
  fault,
  error,
  progress,
  read,
  value,
  onChange,
  children,
  ...attributes
}: DigitsEntryProps) {
  const id = useId();
  const input = useFault(ref, fault);
  const [composing, setComposing] = useState<string>();

  function finish(text: string) {
    setComposing(undefined);
    onChange(read(text));
  }

  return (
    <AuthField id={id} label={label} progress={progress} error={error}>
      <input
        {...attributes}
        {...errorAttributes(id, error)}
        ref={input}
        id={id}
        required
        data-digits={progress.of}
        value={composing ?? value}
        onChange={({ target, nativeEvent }) => {
          if ((nativeEvent as InputEvent).isComposing) setComposing(target.value);
          else finish(target.value);
        }}
        onCompositionEnd={(event) => finish(event.currentTarget.value)}
      />
      {children}
    </AuthField>
  );
}

/** @returns the place for the input, which is the given one if there is one */
function useFault(given: EntryProps['ref'], fault: EntryProps['fault']): RefObject<HTMLInputElement | null> {
  const own = useRef<HTMLInputElement>(null);
  const input = given ?? own;
  useEffect(() => input.current!.setCustomValidity(fault || ''), [input, fault]);
  return input;
}
