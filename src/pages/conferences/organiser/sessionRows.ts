// Where a session stands on the console's page.

export const sessionRowId = (sessionId: number) => `session-${sessionId}`;

/**
 * The buttons rest while a change is on its way, and a deleted session takes its own with it. Whoever works by keyboard goes
 * on where he was.
 * @returns to be called as soon as the buttons can be pressed again
 */
export function keepPlace(sessionId: number): () => void {
  const row = document.getElementById(sessionRowId(sessionId));
  const neighbour = row?.nextElementSibling ?? row?.previousElementSibling;
  const pressed = row?.querySelector<HTMLElement>('button:focus');

  return () => {
    const isGone = !row?.isConnected;
    if (!isGone && document.activeElement !== document.body) return;
    const nearest = (isGone ? neighbour : row)?.querySelector<HTMLElement>('button:enabled');
    (pressed?.isConnected ? pressed : nearest)?.focus({ preventScroll: true });
  };
}
