import type { ComponentProps } from 'react';

interface IconButtonProps extends ComponentProps<'button'> {
  /** Read out, and shown as the tooltip. */
  label: string;
}

/** A square action that shows only its icon. */
export function IconButton({ label, className = '', type = 'button', ...attributes }: IconButtonProps) {
  return (
    <button
      title={label}
      {...attributes}
      type={type}
      aria-label={label}
      className={`pv-icon-action ${className}`}
    />
  );
}
