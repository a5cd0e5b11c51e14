import { memo, useLayoutEffect, useState, type ReactNode, type RefObject } from 'react';

/** True from `open` until the closing animation of the element has ended. */
export function usePresence(open: boolean, animated: RefObject<HTMLElement | null>): boolean {
  const [present, setPresent] = useState(open);
  if (open && !present) setPresent(true);

  useLayoutEffect(() => {
    if (open || !present) return;
    let reopened = false;
    // Asked after the closing styles apply, so these are the closing animations.
    const animations = animated.current?.getAnimations() ?? [];
    void Promise.allSettled(animations.map((animation) => animation.finished)).then(() => {
      if (!reopened) setPresent(false);
    });
    return () => {
      reopened = true;
    };
  }, [open, present, animated]);

  return open || present;
}

/** Shows what it showed last while `frozen`: the texts of a dialog that is fading out don't change or vanish. */
export const Frozen = memo(
  function Frozen({ children }: { frozen: boolean; children: ReactNode }) {
    return children;
  },
  (_, { frozen }) => frozen,
);
