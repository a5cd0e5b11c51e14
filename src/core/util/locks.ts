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

/** Whether this or another tab holds one whose name begins so. */
export async function isAnyLockHeld(beginning: string): Promise<boolean> {
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  return held.some(({ name }) => name?.startsWith(`parlevo/${beginning}`));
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
