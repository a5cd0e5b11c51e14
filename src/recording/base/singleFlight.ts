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
