// Two tabs never work on the same thing, a recording above all: whoever does holds its lock, and a page that dies lets go of it.

export type Release = () => void;

/** Undefined when another tab, or this one, holds it. */
export function takeFreeLock(name: string): Promise<Release | undefined> {
  // Missing on a page served over plain http, which can't record either.
  if (!navigator.locks) return Promise.resolve(() => undefined);
  return new Promise((resolve, reject) => {
    navigator.locks
      .request(`parlevo/${name}`, { ifAvailable: true }, (lock) => {
        if (!lock) return resolve(undefined);
        return new Promise<void>((release) => resolve(release));
      })
      .catch(reject);
  });
}

/** What follows this beginning in the names of all that this or another tab holds. */
export async function heldLocks(beginning: string): Promise<string[]> {
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  const start = `parlevo/${beginning}`;
  return held.flatMap(({ name }) => (name?.startsWith(start) ? name.slice(start.length) : []));
}

export async function isAnyLockHeld(beginning: string): Promise<boolean> {
  return (await heldLocks(beginning)).length > 0;
}

/** Waits until nobody holds it any more. */
export async function whenFree(name: string): Promise<void> {
  await navigator.locks?.request(`parlevo/${name}`, { mode: 'shared' }, () => undefined);
}

/** Does nothing, and answers undefined, while somebody else holds it. */
export async function withFreeLock<Result>(
  name: string,
  work: () => Promise<Result>,
): Promise<Result | undefined> {
  const release = await takeFreeLock(name);
  if (!release) return undefined;
  try {
    return await work();
  } finally {
    release();
  }
}
