import { useCallback, useRef } from 'react';
import { flashSegment } from '../flashSegment';
import { glideToMiddle } from '../transcript/glideToMiddle';
import { useFollowScroll } from '../useFollowScroll';

/** The scroller of a live transcript, which follows what is said, and the way from a note to the line that it cites. */
export function useLiveTranscript(isBlank: boolean) {
  const scroller = useRef<HTMLDivElement>(null);
  const follow = useFollowScroll(scroller, isBlank);

  const jumpToSegment = useCallback(
    (id: string) => {
      const line = scroller.current?.querySelector<HTMLElement>(`[data-segment-id="${CSS.escape(id)}"]`);
      if (!line) return;
      follow.stop();
      glideToMiddle(line);
      const note = document.activeElement;
      flashSegment(line);
      leadBack(line, note);
    },
    [follow],
  );
  return { scroller, follow, jumpToSegment };
}

/** The keyboard goes on from the note, not from the first of hundreds. */
function leadBack(line: HTMLElement, note: Element | null): void {
  if (!(note instanceof HTMLElement) || note === document.body) return;
  const left = new AbortController();
  line.addEventListener('blur', () => left.abort(), { once: true });
  line.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Tab' || event.shiftKey || !note.isConnected) return;
      event.preventDefault();
      note.focus();
    },
    { signal: left.signal },
  );
}
