// One run at a time of what several ask for: `sharedRuns` for whom the run under way will do, `singleFlight` for whom it may
// have begun too early.

interface SharedRuns {
  /** What is under way under this name, if anything is. */
  get: (name: string) => Promise<void> | undefined;
  /** Begins the work, unless it is under way: then both wait for the same. */
  share: (name: string, work: () => Promise<void>) => Promise<void>;
  /** For the end of a session: the next user's requests are his own. */
  clear: () => void;
}

/** For what several views ask the service at the same time. */
export function sharedRuns(): SharedRuns {
  const running = new Map<string, Promise<void>>();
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
    clear: () => running.clear(),
  };
}

interface Flight<Result> {
  running: Promise<Result>;
  next?: Promise<Result>;
}

/**
 * At most one run for each key. Whoever asks while one is under way gets the next run, which begins when this one ends
 * and sees what has changed meanwhile; all who ask during the same run share the next.
 */
export function singleFlight<Result>(
  run: (key: string) => Promise<Result>,
): (key: string) => Promise<Result> {
  const flights = new Map<string, Flight<Result>>();

  function start(key: string): Promise<Result> {
    const flight: Flight<Result> = { running: run(key) };
    flights.set(key, flight);
    const settled = () => {
      if (!flight.next && flights.get(key) === flight) flights.delete(key);
    };
    flight.running.then(settled, settled);
    return flight.running;
  }

  return (key) => {
    const flight = flights.get(key);
    if (!flight) return start(key);
    flight.next ??= flight.running.then(
      () => start(key),
      () => start(key),
    );
    return flight.next;
  };
}
