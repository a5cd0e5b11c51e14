// Keeps a scroller at its end while its content grows, until the user looks back.
import { useEffect, useLayoutEffect, useMemo, useRef, type RefObject, type WheelEvent } from 'react';

/** Closer to the end than this counts as being there. */
const nearPixels = 24;

export interface FollowScroll {
  onScroll: () => void;
  onWheelCapture: (event: WheelEvent) => void;
  /** For whoever scrolls the content to another place. */
  stop: () => void;
}

interface State {
  following: boolean;
  /** On the way from the end to somewhere else. */
  leaving: boolean;
  /** As last seen. */
  top: number;
  height: number;
}

/** @param height of the content that the user saw */
function noticeScroll(now: State, { scrollTop, clientHeight }: HTMLElement, height: number): void {
  const isNearEnd = height - scrollTop - clientHeight <= nearPixels;
  if (!isNearEnd) now.leaving = false;
  // Content that grew since the last step took the end away, not the user: only a way up stops.
  if (scrollTop < now.top && !isNearEnd) now.following = false;
  if (scrollTop > now.top && isNearEnd && !now.leaving) now.following = true;
  now.top = scrollTop;
}

function scrollToEnd(now: State, element: HTMLElement): void {
  element.scrollTo({ top: element.scrollHeight, behavior: 'instant' });
  now.top = element.scrollTop;
}

/**
 * When lines above change, browsers scroll so that what is read stays in view. Here that would look like the user's own way
 * up, so whoever follows the end goes without it.
 */
function holdView(now: State, element: HTMLElement): void {
  element.style.overflowAnchor = now.following ? 'none' : '';
}

/** `rearm` says that nothing is shown yet: whatever comes is followed from its beginning. */
export function useFollowScroll(scroller: RefObject<HTMLElement | null>, rearm: boolean): FollowScroll {
  const state = useRef<State>({ following: true, leaving: false, top: 0, height: 0 });

  // After every render, since any of them may have added something.
  useLayoutEffect(() => {
    const now = state.current;
    if (rearm) Object.assign(now, { following: true, leaving: false });
    const element = scroller.current;
    if (!element) return;
    const { scrollHeight } = element;
    // Who has just reached the end, which the browser hasn't told yet, shall not miss it by the line that came.
    noticeScroll(now, element, Math.min(now.height, scrollHeight));
    now.height = scrollHeight;
    if (now.following) scrollToEnd(now, element);
    holdView(now, element);
  });

  // A phone that is turned wraps everything anew, and nothing renders.
  useEffect(() => {
    const element = scroller.current;
    if (!element) return;
    const sizes = new ResizeObserver(() => state.current.following && scrollToEnd(state.current, element));
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [scroller]);

  return useMemo(() => {
    // Whoever leaves is near the end at first, and the last step of following is reported only then: neither may resume.
    const leave = () => {
      Object.assign(state.current, { following: false, leaving: true });
      if (scroller.current) holdView(state.current, scroller.current);
    };
    return {
      onScroll() {
        const element = scroller.current;
        if (!element) return;
        noticeScroll(state.current, element, element.scrollHeight);
        holdView(state.current, element);
      },
      onWheelCapture({ deltaY }) {
        if (deltaY < 0) leave();
        else if (deltaY > 0) state.current.leaving = false;
      },
      stop: leave,
    };
  }, [scroller]);
}
