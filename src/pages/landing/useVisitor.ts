// Where the visitor is: how far down the page, in which chapter, and where the pointer is. The pictures behind the page
// learn it through the ambient signal; header and rail get what changes rarely.
import { useEffect, useState, type RefObject } from 'react';
import { clamp } from '../../core/util/numbers';
import { ambientSignal } from './ambientSignal';
import { landingChapters, type ChapterId } from './chapters/landingChapters';
import { isPromoDark } from './promoPalette';

/** The chapter whose upper edge has last passed this height of the window is the one that is read. */
const readingHeight = 0.42;
/** From here on, in pixels, the header needs a ground of its own. */
const headerLength = 64;
/** On the light page, the first background grows into a flat band beyond this. */
const lightHeroIntensity = 0.5;

interface Place {
  chapter: ChapterId;
  /** The page has left its top. */
  isScrolled: boolean;
}

/** How much has been read is told to `rail` alone: at the root, the browser would work out every style of the page anew. */
export function useVisitor(rail: RefObject<HTMLElement | null>): Place {
  const [place, setPlace] = useState<Place>({ chapter: 'hero', isScrolled: false });

  useEffect(() => {
    const listening = new AbortController();
    const options = { signal: listening.signal, passive: true };
    let frame = 0;

    const measure = () => {
      frame = 0;
      const { chapter, isScrolled } = measurePage();
      rail.current?.style.setProperty('--pv-rail-progress', ambientSignal.progress.toFixed(4));
      setPlace((last) =>
        last.chapter === chapter && last.isScrolled === isScrolled ? last : { chapter, isScrolled },
      );
    };
    const measureSoon = () => (frame ||= requestAnimationFrame(measure));
    measure();
    addEventListener('scroll', measureSoon, options);
    addEventListener('resize', measureSoon, options);

    const { pointer } = ambientSignal;
    addEventListener(
      'pointermove',
      ({ clientX, clientY }) =>
        Object.assign(pointer, { x: clientX / innerWidth, y: clientY / innerHeight, active: true }),
      options,
    );
    addEventListener('pointerdown', () => ambientSignal.pulse(), options);
    document.documentElement.addEventListener('pointerleave', () => (pointer.active = false), options);

    return () => {
      listening.abort();
      cancelAnimationFrame(frame);
      pointer.active = false;
    };
  }, [rail]);

  return place;
}

function measurePage(): Place {
  const root = document.documentElement;
  const length = root.scrollHeight - innerHeight;
  const progress = length > 0 ? clamp(scrollY / length, 0, 1) : 0;
  const sections = landingChapters.flatMap(({ id, stretch }) => {
    const element = document.getElementById(id);
    return element ? [{ id, stretch, box: element.getBoundingClientRect() }] : [];
  });
  const isAtEnd = length > 4 && scrollY >= length - 2;
  const present = isAtEnd
    ? sections.at(-1)
    : (sections.findLast(({ box }) => box.top <= readingHeight * innerHeight) ?? sections[0]);

  ambientSignal.progress = progress;
  if (present) {
    const { from, to } = present.stretch;
    const passed = from.topEdgeAt * innerHeight - present.box.top;
    const whole = present.box.height + (from.topEdgeAt - to.bottomEdgeAt) * innerHeight;
    const most = present.id === 'hero' && !isPromoDark() ? lightHeroIntensity : 1;
    ambientSignal.intensity = most * clamp(passed / whole, 0, 1);
  }
  return { chapter: present?.id ?? 'hero', isScrolled: scrollY > headerLength };
}
