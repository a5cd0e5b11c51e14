import type { ComponentProps } from 'react';
import { refusePress } from './Button';

interface IconButtonProps extends ComponentProps<'button'> {
  /** Read out, and shown as the tooltip. */
  label: string;
  /** With the last press: it takes no other one, and keeps the focus. */
  busy?: boolean;
}

/** A square action that shows only its icon. */
export function IconButton({
  label,
  busy = false,
  className = '',
  type = 'button',
  onClick,
  ...attributes
}: IconButtonProps) {
  return (
    <button
      title={label}
      {...attributes}
      type={type}
      aria-label={label}
      aria-disabled={busy || undefined}
      aria-busy={busy || undefined}
      onClick={busy ? refusePress : onClick}
      className={`pv-icon-action ${className}`}
    />
  );
}
