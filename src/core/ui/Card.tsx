import type { ComponentProps } from 'react';

export function Card({ className = '', ...attributes }: ComponentProps<'div'>) {
  return <div {...attributes} className={`pv-card ${className}`} />;
}
