/** The row of a moment in the list on the page. */
export function momentRow(momentId: number): HTMLElement | null {
  return document.querySelector<HTMLElement>(`[data-moment="${momentId}"]`);
}
