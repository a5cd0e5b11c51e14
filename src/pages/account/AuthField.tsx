import type { CSSProperties, ReactNode } from 'react';

interface AuthFieldProps {
  /** Of the input among the children. */
  id: string;
  label: string;
  /** How much is typed, for the eye only: read out, it would change the field's name with every key. */
  counter?: string;
  /** The same from 0 to 1, drawn as a line along the field. */
  fill?: number;
  complete?: boolean;
  children: ReactNode;
}

/** The frame of every field on the sign-in page. */
export function AuthField({ id, label, counter, fill, complete, children }: AuthFieldProps) {
  return (
    <div className={`pv-auth-field ${fill ? 'is-filled' : ''}`}>
      <label className="pv-label pv-auth-field__label" htmlFor={id}>
        {label}
        {counter && (
          <span className="pv-auth-field__counter" aria-hidden="true">
            {counter}
          </span>
        )}
      </label>
      <div
        className={`pv-input pv-auth-field__control ${complete ? 'is-complete' : ''}`}
        style={fill === undefined ? undefined : ({ '--fill': fill } as CSSProperties)}
      >
        {children}
      </div>
    </div>
  );
}
