import { ChevronLeft } from 'lucide-react';
import { Button, type ButtonProps } from './Button';

interface BackButtonProps extends ButtonProps {
  label: string;
  showLabel?: boolean;
}

export function BackButton({ label, showLabel = false, className = '', ...attributes }: BackButtonProps) {
  return (
    <Button
      variant="ghost"
      size="sm"
      type="button"
      title={showLabel ? undefined : label}
      {...attributes}
      aria-label={label}
      className={`pv-back ${showLabel ? '' : 'pv-back--icon'} ${className}`}
    >
      <ChevronLeft size={18} aria-hidden="true" />
      {showLabel && label}
    </Button>
  );
}
