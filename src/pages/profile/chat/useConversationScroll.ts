// A conversation opens at its end, which stays in view while an answer is written, until the user looks back. But the answer
// to what was just asked is followed only until the question reaches the top: a long one is read from its beginning.
import { useCallback, useEffect, useRef, useState, type RefObject } from 'react';
import { prefersReducedMotion } from '../../../core/ui/reducedMotion';
import { useComesBack } from '../../../core/ui/useComesBack';

/** Closer to the end than this counts as being there. */
const nearPixels = 120;
/** Above the question that stands at the top. */
const questionSpace = 16;
/** Of the window's height: a question may be a whole letter, and its answer has to be seen. */
const mostOfQuestion = 0.35;

/** Where the conversation stood that was shown last: who followed one of its sources comes back there. */
let left: { conversation: string; top: number } | undefined;

interface ConversationScroll {
  scroller: RefObject<HTMLDivElement | null>;
  /** Around all that grows. */
  content: RefObject<HTMLDivElement | null>;
  isNearEnd: boolean;
  scrollToEnd: () => void;
  /** For a question that was just asked: it is looked at, wherever the user was before. */
  follow: () => void;
}

export function useConversationScroll(conversation: string): ConversationScroll {
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const comesBack = useComesBack();
  const [returnTo] = useState(() =>
    comesBack && left?.conversation === conversation ? left.top : undefined,
  );
  const following = useRef(returnTo === undefined);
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
      if (!isShown && returnTo !== undefined) scrollTo(element, returnTo, false);
      else if (following.current && top > element.scrollTop) scrollTo(element, top, isShown);
      isShown = true;
      look();
    });
    element.addEventListener('scroll', onScroll, { passive: true });
    growth.observe(element);
    growth.observe(content.current!);
    return () => {
      left = { conversation, top: lastTop };
      element.removeEventListener('scroll', onScroll);
      growth.disconnect();
    };
  }, [conversation, returnTo]);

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
  const { top, bottom } = question.getBoundingClientRect();
  const place = Math.max(top - questionSpace, bottom - element.clientHeight * mostOfQuestion);
  return Math.min(endOf(element), element.scrollTop + place - element.getBoundingClientRect().top);
}

function scrollTo(element: HTMLElement, top: number, gently: boolean): void {
  element.scrollTo({ top, behavior: gently && !prefersReducedMotion() ? 'smooth' : 'instant' });
}
