import { useEffect, useRef, useState, type CSSProperties, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { currentLanguage } from '../../../core/language/i18n';
import { ambientSignal } from '../ambientSignal';
import { afterIntro } from '../intro/introLatch';
import { landingChapters, type ChapterId } from './landingChapters';
import { Words } from './Words';
import './chapters.css';

interface ChapterProps {
  id: ChapterId;
  className?: string;
  /** How much the background shines up when the title enters. */
  pulse?: number;
  children: ReactNode;
}

/**
 * A section whose contents enter when its title comes into view: the letters of a `ChapterTitle`, and whatever has the
 * class `pv-promo-enter`, at the time that `enterAt` gives it.
 */
export function Chapter({ id, className = '', pulse = 0, children }: ChapterProps) {
  const section = useRef<HTMLElement>(null);
  const [entered, setEntered] = useState(false);

  useEffect(() => {
    const title = section.current!.querySelector('.pv-promo-title') ?? section.current!;
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        ambientSignal.pulse(pulse);
        setEntered(true);
      },
      // What was scrolled past counts as well: it must not stay unseen when the visitor comes back up.
      { rootMargin: '100000px 0px -15%' },
    );
    const takeBack = afterIntro(() => observer.observe(title));
    return () => {
      takeBack();
      observer.disconnect();
    };
  }, [pulse]);

  return (
    <section ref={section} id={id} className={`pv-promo-chapter ${entered ? 'is-entered' : ''} ${className}`}>
      {children}
    </section>
  );
}

export function ChapterTitle({ of }: { of: ChapterId }) {
  const { t } = useTranslation();
  const Heading = of === 'hero' ? 'h1' : 'h2';
  return (
    <Heading className="pv-promo-title">
      <Words text={t(landingChapters.find(({ id }) => id === of)!.title)} language={currentLanguage()} />
    </Heading>
  );
}

/** Seconds after the chapter's title has come into view. */
export function enterAt(seconds: number): CSSProperties {
  return { '--pv-enter-at': `${seconds}s` } as CSSProperties;
}
