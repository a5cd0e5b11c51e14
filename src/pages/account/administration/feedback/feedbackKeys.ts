// Feedback is worked off without a mouse: Enter sets a status and leads to the next one, the arrows choose among them.
import type { KeyboardEvent } from 'react';
import type { FeedbackStatus } from '../../../../api/records/admin';

/**
 * Asked before a status changes; the returned function, called after it, leads to the same button of the next feedback,
 * or of this one when it stays in the list.
 */
export function wayOn(list: HTMLElement | null, feedbackId: number, status: FeedbackStatus): () => void {
  const card = list?.querySelector(`[data-feedback="${feedbackId}"]`);
  const neighbour = card?.nextElementSibling ?? card?.previousElementSibling;
  return () => {
    const focused = document.activeElement;
    const isElsewhere = focused !== document.body && !card?.contains(focused);
    if (!isElsewhere) focusStatus(card?.isConnected ? card : neighbour, status);
  };
}

export function moveBetweenCards(event: KeyboardEvent<HTMLElement>): void {
  const { status } = (event.target as HTMLElement).dataset;
  const card = (event.target as HTMLElement).closest('[data-feedback]');
  const neighbours = { ArrowDown: card?.nextElementSibling, ArrowUp: card?.previousElementSibling };
  const neighbour = neighbours[event.key as keyof typeof neighbours];
  if (!status || !neighbour) return;
  event.preventDefault();
  focusStatus(neighbour, status);
}

/** A card has no button for the status that it is in. */
function focusStatus(card: Element | null | undefined, status: string): void {
  const button = card?.querySelector(`[data-status="${status}"]`) ?? card?.querySelector('[data-status]');
  (button as HTMLElement | null | undefined)?.focus();
}
