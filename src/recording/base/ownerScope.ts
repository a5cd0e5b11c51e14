// Whose work this is, and whether it should go on. A recording, an upload, a recovery: each has one, and asks it after
// every wait, so that nothing is written for a user who has left.
import { isSessionCurrent, isSignedOut, sessionGeneration } from '../../core/session/generation';

export interface OwnerScope {
  /** None while the signed-in user is not known yet. */
  readonly ownerId: number | undefined;
  /** Aborts with the work. */
  readonly signal: AbortSignal;
  /** Still the session in which the work began, and nobody has given it up. */
  alive(): boolean;
  /** He has signed out since, and agreed that nothing of it stays. */
  isSignedOut(): boolean;
  end(): void;
}

export function createOwnerScope(ownerId: number | undefined): OwnerScope {
  const generation = sessionGeneration();
  const controller = new AbortController();
  return {
    ownerId,
    signal: controller.signal,
    isSignedOut: () => isSignedOut(generation),
    alive: () => !controller.signal.aborted && isSessionCurrent(generation),
    end: () => controller.abort(),
  };
}
