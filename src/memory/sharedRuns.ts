import { onSessionReset } from '../core/session/generation';

interface SharedRuns {
  /** What is under way under this name, if anything is. */
  get: (name: string) => Promise<void> | undefined;
  /** Begins the work, unless it is under way: then both wait for the same. */
  share: (name: string, work: () => Promise<void>) => Promise<void>;
}

/** For what several views ask the service at the same time. Each user's requests are his own. */
export function sharedRuns(): SharedRuns {
  const running = new Map<string, Promise<void>>();
  onSessionReset(() => running.clear());
  return {
    get: (name) => running.get(name),
    share(name, work) {
      const earlier = running.get(name);
      if (earlier) return earlier;
      const own = work().finally(() => {
        if (running.get(name) === own) running.delete(name);
      });
      running.set(name, own);
      return own;
    },
  };
}
