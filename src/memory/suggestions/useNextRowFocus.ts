import { useEffect, useRef, type RefObject } from 'react';
import type { SuggestionRecord } from '../../api/records/suggestion';

/**
 * Whoever decides by keyboard goes on with the next row, not at the top of the page.
 * @returns a place for the list, and what to call when the user has decided about one
 */
export function useNextRowFocus(
  items: readonly SuggestionRecord[],
): [list: RefObject<HTMLUListElement | null>, noteDecision: (item: SuggestionRecord) => void] {
  const list = useRef<HTMLUListElement>(null);
  const decided = useRef<{ id: string; place: number }>(undefined);

  useEffect(() => {
    const last = decided.current;
    if (!last || items.some(({ suggestion_id }) => suggestion_id === last.id)) return;
    decided.current = undefined;
    // With the button that was pressed, the focus has gone; anywhere else the user has put it himself.
    const { activeElement } = document;
    if (activeElement !== document.body && !list.current?.contains(activeElement)) return;
    const next = items[Math.min(last.place, items.length - 1)];
    const row = next && list.current?.querySelector(`[data-suggestion-id="${next.suggestion_id}"]`);
    row?.querySelector<HTMLElement>('.pv-suggestion__actions button')?.focus({ preventScroll: true });
  }, [items]);

  const noteDecision = ({ suggestion_id: id }: SuggestionRecord) => {
    decided.current = { id, place: items.findIndex((item) => item.suggestion_id === id) };
  };
  return [list, noteDecision];
}
