// Whom the first steps are for, and who has taken them.
import type { UserRecord } from '../../api/records/account';
import { readStored, writeStored } from '../../core/util/storage';

export type OnboardingStep = 'name' | 'voiceprint';

const recentMs = 7 * 24 * 60 * 60 * 1000;

/** Made of a phone number, as the service names somebody who signs in by one. */
export function isPlaceholderName(name: string | undefined): boolean {
  const text = name?.trim() ?? '';
  return text === '' || /^\+?\d{6,}$/.test(text);
}

export function isRecentAccount(createdAt: string | undefined, now = Date.now()): boolean {
  const age = now - Date.parse(createdAt ?? '');
  return age >= 0 && age <= recentMs;
}

/** The step that comes first; none when there is nothing to do. */
export function firstStep({ username, created_at }: UserRecord): OnboardingStep | undefined {
  if (isPlaceholderName(username)) return 'name';
  return isRecentAccount(created_at) ? 'voiceprint' : undefined;
}

const flagKeys = {
  // Raised when there is something new that everybody should see.
  completed: (userId: number) => `parlevo.onboard_complete.2.${userId}`,
  dismissed: (userId: number) => `parlevo.onboard_dismissed.${userId}`,
};

export type OnboardingEnd = keyof typeof flagKeys;

export function isOnboardingOver(userId: number): boolean {
  return Object.values(flagKeys).some((keyOf) => readStored(keyOf(userId)) === '1');
}

export function rememberOnboardingEnd(userId: number, end: OnboardingEnd): void {
  writeStored(flagKeys[end](userId), '1');
}
