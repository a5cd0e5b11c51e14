// The service begins a moment with the first words of a recording. When its owner deletes the recording at a sign-out, that
// moment goes, too: at once, or, when the service can't be told, at his next sign-in on this device.
import { isNotFoundError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { readStoredJson, removeStored, writeStoredJson } from '../../core/util/storage';

const keyOf = (ownerId: number) => `parlevo.unwanted-moments.${ownerId}`;

function unwantedMoments(ownerId: number): number[] {
  const stored = readStoredJson(keyOf(ownerId));
  return Array.isArray(stored) ? stored.filter(Number.isSafeInteger) : [];
}

function write(ownerId: number, momentIds: readonly number[]): void {
  if (momentIds.length > 0) writeStoredJson(keyOf(ownerId), momentIds);
  else removeStored(keyOf(ownerId));
}

/** @param accessToken of the session that is ending */
export async function discardMoments(
  ownerId: number,
  momentIds: readonly number[],
  accessToken?: string,
): Promise<void> {
  write(ownerId, [...new Set([...unwantedMoments(ownerId), ...momentIds])]);
  await deleteUnwantedMoments(ownerId, accessToken);
}

/** Never fails. */
export async function deleteUnwantedMoments(ownerId: number, accessToken?: string): Promise<void> {
  await Promise.all(
    unwantedMoments(ownerId).map(async (momentId) => {
      try {
        await api.deleteMoment(momentId, accessToken);
      } catch (failure) {
        if (!isNotFoundError(failure)) return;
      }
      write(
        ownerId,
        unwantedMoments(ownerId).filter((id) => id !== momentId),
      );
    }),
  );
}
