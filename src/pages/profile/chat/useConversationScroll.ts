// Keeps the end of a conversation in view while an answer is written, until the user looks back. An answer that is longer
// than the window is followed only until its question reaches the top: it is read from its beginning.
import { useCallback, useEffect, useRef, useState, type RefObject } from 'react';
import { prefersReducedMotion } from '../../../core/ui/reducedMotion';

/** Closer to the end than this counts as being there. */
const nearPixels = 120;
/** Above the question that stands at the top. */
const questionSpace = 16;

interface ConversationScroll {
  scroller: RefObject<HTMLDivElement | null>;
  /** Around all that grows. */
  content: RefObject<HTMLDivElement | null>;
  isNearEnd: boolean;
  scrollToEnd: () => void;
  /** For a question that was just asked: it is looked at, wherever the user was before. */
  follow: () => void;
}

export function useConversationScroll(): ConversationScroll {
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const following = useRef(true);
  const [isNearEnd, setNearEnd] = useState(true);

  useEffect(() => {
    const element = scroller.current!;
    let lastTop = element.scrollTop;
    let isShown = false;

    function look(): void {
      setNearEnd(endOf(element) - element.scrollTop < nearPixels);
    }
    function onScroll(): void {
      const { scrollTop } = element;
      if (scrollTop < lastTop) following.current = false;
      else if (endOf(element) - scrollTop < nearPixels) following.current = true;
      lastTop = scrollTop;
      look();
    }
    // Also texts that are drawn later, and a window that changes.
    const growth = new ResizeObserver(() => {
      const top = restingPlace(element);
      if (following.current && top > element.scrollTop) scrollTo(element, top, isShown);
      isShown = true;
      look();
    });
    element.addEventListener('scroll', onScroll, { passive: true });
    growth.observe(element);
    growth.observe(content.current!);
    return () => {
      element.removeEventListener('scroll', onScroll);
      growth.disconnect();
    };
  }, []);

  return {
    scroller,
    content,
    isNearEnd,
    scrollToEnd: useCallback(() => scrollTo(scroller.current!, endOf(scroller.current!), true), []),
    follow: useCallback(() => void (following.current = true), []),
  };
}

function endOf({ scrollHeight, clientHeight }: HTMLElement): number {
  return scrollHeight - clientHeight;
}

function restingPlace(element: HTMLElement): number {
  const question = [...element.querySelectorAll<HTMLElement>('[data-question]')].at(-1);
  if (!question) return endOf(element);
  const distance = question.getBoundingClientRect().top - element.getBoundingClientRect().top;
  return Math.min(endOf(element), element.scrollTop + distance - questionSpace);
}

function scrollTo(element: HTMLElement, top: number, gently: boolean): void {
  element.scrollTo({ top, behavior: gently && !prefersReducedMotion() ? 'smooth' : 'instant' });
}
