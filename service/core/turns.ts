// Who may use the processor when: whoever speaks right now first, stored recordings with what is left.

export interface Turns {
  /** Resolves when it is one's turn, with the function that ends it. Rejects when the signal aborts before. */
  take(source: 'live' | 'stored', signal: AbortSignal): Promise<() => void>;
}

export function createTurns(mostAtOnce: number): Turns {
  const running = { live: 0, stored: 0 };
  const waiting = { live: new Set<() => void>(), stored: new Set<() => void>() };

  function letIn(): void {
    for (const begin of waiting.live) if (running.live < mostAtOnce) begin();
    for (const begin of waiting.stored) if (running.live + running.stored < mostAtOnce) begin();
  }

  return {
    take: (source, signal) =>
      new Promise((resolve, reject) => {
        const giveUp = () => {
          waiting[source].delete(begin);
          reject(signal.reason as Error);
        };
        const begin = () => {
          waiting[source].delete(begin);
          signal.removeEventListener('abort', giveUp);
          running[source] += 1;
          resolve(() => {
            running[source] -= 1;
            letIn();
          });
        };
        if (signal.aborted) return giveUp();
        signal.addEventListener('abort', giveUp);
        waiting[source].add(begin);
        letIn();
      }),
  };
}
