import { useEffect, useLayoutEffect, useRef, type RefObject } from 'react';
import { isSessionCurrent, sessionGeneration } from '../../../core/session/generation';
import { useComesBack } from '../../../core/ui/useComesBack';
import { momentRow } from './momentRow';

/** How the list was left last. */
const left = { generation: 0, top: 0, openedId: 0 };

export function noteOpened(momentId: number): void {
  left.openedId = momentId;
}

/**
 * Who comes back to the list finds it where it was, and goes on from the moment that was open.
 * @param filter what is looked for: another one begins at the top
 */
export function useListPosition(scroller: RefObject<HTMLElement | null>, filter: string): void {
  const comesBack = useComesBack();
  const returnTo = useRef(comesBack && isSessionCurrent(left.generation) ? { ...left } : undefined);
  const shownFilter = useRef(filter);

  useLayoutEffect(() => {
    const element = scroller.current!;
    element.scrollTo({ top: returnTo.current?.top ?? 0, behavior: 'instant' });
    return () => {
      left.generation = sessionGeneration();
      left.top = element.scrollTop;
    };
  }, [scroller]);

  useEffect(() => {
    const id = returnTo.current?.openedId;
    if (!id) return;
    // The frame puts the whole page where it was first; where that isn't possible, the moment is looked for.
    const frame = requestAnimationFrame(() => {
      const row = momentRow(id);
      if (!row) return;
      const { top, bottom } = row.getBoundingClientRect();
      if (top < 0 || bottom > innerHeight) row.scrollIntoView({ block: 'center' });
      row.querySelector('button')?.focus({ preventScroll: true });
    });
    return () => cancelAnimationFrame(frame);
  }, []);

  useLayoutEffect(() => {
    if (filter === shownFilter.current) return;
    shownFilter.current = filter;
    scroller.current!.scrollTo({ top: 0, behavior: 'instant' });
  }, [filter, scroller]);
}
