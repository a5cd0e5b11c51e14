import type { CSSProperties, ReactNode } from 'react';
import './authField.css';

interface AuthFieldProps {
  /** Of the input among the children. */
  id: string;
  label: string;
  /** How much is typed, for the eye only: read out, it would change the field's name with every key. */
  counter?: string;
  /** The same from 0 to 1, drawn as a line along the field. */
  fill?: number;
  complete?: boolean;
  /** What is wrong with the value, in words. The input points to it by `errorAttributes`. */
  error?: string;
  children: ReactNode;
}

/** The frame of every field by which an account is entered or secured. */
export function AuthField({ id, label, counter, fill, complete, error, children }: AuthFieldProps) {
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
        className={`pv-input pv-auth-field__control ${complete ? 'is-complete' : ''} ${error ? 'pv-input--invalid' : ''}`}
        style={fill === undefined ? undefined : ({ '--fill': fill } as CSSProperties)}
      >
        {children}
      </div>
      {error && (
        <p id={errorId(id)} className="pv-field-error" role="alert">
          {error}
        </p>
      )}
    </div>
  );
}

/** For the input with this id: ties it to the line that says what is wrong with it. */
export function errorAttributes(id: string, error: string | undefined) {
  return error ? { 'aria-describedby': errorId(id), 'aria-invalid': true } : undefined;
}

const errorId = (id: string) => `${id}-error`;
