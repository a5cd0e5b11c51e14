// The user's other tabs list the same moments: what is deleted in one goes from all.

export function tellOfDeletion(momentId: number): void {
  const channel = openChannel();
  // oxlint-disable-next-line unicorn/require-post-message-target-origin -- A channel is of one origin anyway.
  channel?.postMessage(momentId);
  channel?.close();
}

export function onDeletedElsewhere(forget: (momentId: number) => void): void {
  openChannel()?.addEventListener('message', ({ data }: MessageEvent<number>) => forget(data));
}

/** None where the browser forbids this site to keep anything. */
function openChannel(): BroadcastChannel | undefined {
  try {
    return new BroadcastChannel('parlevo.deleted-moments');
  } catch {
    return undefined;
  }
}
