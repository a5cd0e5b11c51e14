/** The browser answers at once, or hardly ever. */
const limitMs = 750;

/** How long a recording or a film lasts, in whole seconds; undefined when the browser can't tell. */
export async function probeMediaDuration(file: Blob): Promise<number | undefined> {
  const element = document.createElement(file.type.startsWith('video/') ? 'video' : 'audio');
  const address = URL.createObjectURL(file);
  try {
    return await readMediaDuration(element, address);
  } finally {
    element.removeAttribute('src');
    element.load();
    URL.revokeObjectURL(address);
  }
}

function readMediaDuration(element: HTMLMediaElement, address: string): Promise<number | undefined> {
  return new Promise((resolve) => {
    const listening = new AbortController();
    const timer = setTimeout(() => end(undefined), limitMs);
    let soughtEnd = false;

    function end(seconds: number | undefined): void {
      clearTimeout(timer);
      listening.abort();
      resolve(seconds);
    }
    function look(): void {
      if (isUsable(element.duration)) return end(Math.ceil(element.duration));
      const { currentTime } = element;
      if (soughtEnd && isUsable(currentTime) && currentTime < Number.MAX_SAFE_INTEGER)
        end(Math.ceil(currentTime));
    }
    function lookAndSeek(): void {
      look();
      if (listening.signal.aborted) return;
      // What was recorded in the browser doesn't say where it ends: it finds out when it is sent there.
      soughtEnd = true;
      element.currentTime = Number.MAX_SAFE_INTEGER;
    }

    const options = { signal: listening.signal };
    element.addEventListener('loadedmetadata', lookAndSeek, options);
    for (const event of ['durationchange', 'timeupdate', 'seeked'])
      element.addEventListener(event, look, options);
    for (const event of ['error', 'abort']) element.addEventListener(event, () => end(undefined), options);
    element.preload = 'metadata';
    element.src = address;
  });
}

function isUsable(seconds: number): boolean {
  return Number.isFinite(seconds) && seconds > 0;
}
