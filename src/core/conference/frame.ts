// Conference pages are public, with a frame of their own. Reached from inside the app they stay in the app's frame:
// the navigation state says so, and every link between conference pages passes it on.

export const inAppNavigationState = { inApp: true } as const;

export function isInAppNavigationState(state: unknown): boolean {
  return (state as Partial<typeof inAppNavigationState> | null | undefined)?.inApp === true;
}

export function conferenceShellMode(state: unknown, signedIn: boolean): 'app' | 'public' {
  return signedIn && isInAppNavigationState(state) ? 'app' : 'public';
}
