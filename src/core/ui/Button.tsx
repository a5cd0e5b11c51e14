import type { ComponentProps, MouseEvent } from 'react';
import { Spinner } from './Spinner';

export type ButtonVariant = 'primary' | 'secondary' | 'ghost' | 'danger' | 'wx';
type ButtonSize = 'sm' | 'md' | 'lg';

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: ButtonVariant;
  size?: ButtonSize;
  /** Shows a spinner in place of the content, and takes no press. */
  loading?: boolean;
}

/** Sets no type: inside a form it submits, unless the caller says `type="button"`. */
export function Button({
  variant = 'primary',
  size = 'md',
  loading = false,
  disabled = false,
  className = '',
  onClick,
  children,
  ...attributes
}: ButtonProps) {
  return (
    <button
      {...attributes}
      className={`pv-button pv-button--${variant} pv-button--${size} ${className}`}
      disabled={disabled}
      // Really disabled, the pressed button would lose the focus, and the keyboard its place.
      aria-disabled={loading || undefined}
      aria-busy={loading || undefined}
      onClick={loading ? refusePress : onClick}
    >
      {/* Made transparent rather than removed, so that the button keeps its size and its name. */}
      <span className="pv-button__content">{children}</span>
      {loading && <Spinner size={14} className="pv-button__spinner" />}
    </button>
  );
}

/** For a button that is busy with the last press. It submits no form either. */
export function refusePress(event: MouseEvent) {
  event.preventDefault();
  event.stopPropagation();
}
