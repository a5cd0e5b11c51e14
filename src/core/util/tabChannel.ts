interface TabChannel<News> {
  /** This tab hears it too. */
  tell(news: News): void;
  follow(hear: (news: News) => void): void;
}

/** What the tabs of a browser tell each other. */
export function tabChannel<News>(name: string): TabChannel<News> {
  /** None where the browser forbids this site to keep anything: each tab then stands for itself. */
  function open(): BroadcastChannel | undefined {
    try {
      return new BroadcastChannel(name);
    } catch {
      return undefined;
    }
  }
  return {
    tell(news) {
      const channel = open();
      // oxlint-disable-next-line unicorn/require-post-message-target-origin -- A channel is of one origin anyway.
      channel?.postMessage(news);
      channel?.close();
    },
    follow: (hear) => open()?.addEventListener('message', ({ data }: MessageEvent<News>) => hear(data)),
  };
}
