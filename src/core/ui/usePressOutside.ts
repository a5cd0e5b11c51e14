/*
 * Listens on the whole document for pointer presses while active, and hands on the target of those
 * that land outside the area.
 */
import { useEffect, useEffectEvent, type RefObject } from 'react';

/** While `active`: menus and popovers close when somebody presses beside them. */
export function usePressOutside(
  area: RefObject<HTMLElement | null>,
  active: boolean,
  onPress: (target: Node) => void,
): void {
  const press = useEffectEvent(({ target }: Event) => {
    // While the ref is empty, `contains` gives undefined, so any press counts as outside.
    if (!area.current?.contains(target as Node)) onPress(target as Node);
  });
  useEffect(() => {
    if (!active) return;
    const listen = (event: Event) => press(event);
    document.addEventListener('pointerdown', listen);
    return () => document.removeEventListener('pointerdown', listen);
  }, [active]);
}
