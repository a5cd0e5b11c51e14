import type { CSSProperties } from 'react';

/** Rows further down appear together: nobody waits for the end of a long list. */
const staggeredRows = 8;

/** The entrance of a list's rows, one shortly after the other: `<li {...listEntrance(index)}>`. */
export function listEntrance(index: number): { className: string; style: CSSProperties } {
  return {
    className: 'pv-enter',
    style: { '--pv-enter-row': Math.min(index, staggeredRows) } as CSSProperties,
  };
}
