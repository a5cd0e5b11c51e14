import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';

/** Puts its children last in the body, where no box of the page clips or covers them. */
export function Portal({ children }: { children: ReactNode }) {
  return createPortal(children, document.body);
}
