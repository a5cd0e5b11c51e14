import type { CSSProperties, ReactNode } from 'react';
import './authField.css';

interface AuthFieldProps {
  /** Of the input among the children. */
  id: string;
  label: string;
  /** Of a value whose length is known: how many characters are there, of how many. */
  progress?: { typed: number; of: number };
  /** What is wrong with the value, in words. The input points to it by `errorAttributes`. */
  error?: string;
  children: ReactNode;
}

/** The frame of every field by which an account is entered or secured. */
export function AuthField({ id, label, progress, error, children }: AuthFieldProps) {
  return (
    <div className={`pv-auth-field ${progress?.typed ? 'is-filled' : ''}`}>
      <label className="pv-label pv-auth-field__label" htmlFor={id}>
        {label}
        {progress && (
          // For the eye only: read out, it would change the field's name with every key.
          <span className="pv-auth-field__counter" aria-hidden="true">
            {`${String(progress.typed).padStart(String(progress.of).length, '0')} / ${progress.of}`}
          </span>
        )}
      </label>
      <div
        className={`pv-input pv-auth-field__control ${error ? 'pv-input--invalid' : ''}`}
        style={progress && ({ '--fill': progress.typed / progress.of } as CSSProperties)}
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
