// A conversation opens at its end, which stays in view while an answer is written, until the user looks back. But the answer
// to what was just asked is followed only until the question reaches the top: a long one is read from its beginning.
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
  const hasAsked = useRef(false);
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
      const distance = endOf(element) - scrollTop;
      // What gets shorter, or a window that gets taller, moves the page up by itself, and leaves it at its end.
      if (scrollTop < lastTop && distance > 1) following.current = false;
      else if (distance < nearPixels) following.current = true;
      lastTop = scrollTop;
      look();
    }
    // Also texts that are drawn later, and a window that changes.
    const growth = new ResizeObserver(() => {
      const top = hasAsked.current ? placeOfAnswer(element) : endOf(element);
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
    follow: useCallback(() => {
      following.current = true;
      hasAsked.current = true;
    }, []),
  };
}

function endOf({ scrollHeight, clientHeight }: HTMLElement): number {
  return scrollHeight - clientHeight;
}

function placeOfAnswer(element: HTMLElement): number {
  const question = [...element.querySelectorAll<HTMLElement>('[data-question]')].at(-1);
  if (!question) return endOf(element);
  const distance = question.getBoundingClientRect().top - element.getBoundingClientRect().top;
  return Math.min(endOf(element), element.scrollTop + distance - questionSpace);
}

function scrollTo(element: HTMLElement, top: number, gently: boolean): void {
  element.scrollTo({ top, behavior: gently && !prefersReducedMotion() ? 'smooth' : 'instant' });
}
