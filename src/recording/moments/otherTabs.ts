// The user's other tabs show the same moments: what is deleted or renamed in one changes in all.

export type MomentNews =
  | { kind: 'deleted'; momentId: number }
  /** `isChosen` as `noteChosenTitle` has it. */
  | { kind: 'renamed'; momentId: number; title: string; isChosen: boolean };

export function tellOtherTabs(news: MomentNews): void {
  const channel = openChannel();
  // oxlint-disable-next-line unicorn/require-post-message-target-origin -- A channel is of one origin anyway.
  channel?.postMessage(news);
  channel?.close();
}

export function onNewsOfOtherTabs(hear: (news: MomentNews) => void): void {
  openChannel()?.addEventListener('message', ({ data }: MessageEvent<MomentNews>) => hear(data));
}

/** None where the browser forbids this site to keep anything. */
function openChannel(): BroadcastChannel | undefined {
  try {
    return new BroadcastChannel('parlevo.moments');
  } catch {
    return undefined;
  }
}
