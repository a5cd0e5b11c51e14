// What a signed-in visitor reads: six chapters over a moving background.
import { memo, useEffect, useRef, useState } from 'react';
import { lazyExtra } from '../../core/ui/lazyExtra';
import { AskChapter } from './chapters/AskChapter';
import { CapabilitiesChapter } from './chapters/CapabilitiesChapter';
import { ClosingChapter } from './chapters/ClosingChapter';
import { ConferenceChapter } from './chapters/ConferenceChapter';
import { HeroChapter } from './chapters/HeroChapter';
import { SummaryChapter } from './chapters/SummaryChapter';
import { ChapterRail } from './ChapterRail';
import { afterIntro } from './intro/introLatch';
import { LandingHeader } from './LandingHeader';
import type { PromoTheme } from './promoTheme';
import { useVisitor } from './useVisitor';

const Scenery = lazyExtra(async () => (await import('./scenery/Scenery')).Scenery);

export interface LandingPageProps {
  theme: PromoTheme;
  onToggleTheme: () => void;
}

export function LandingPage({ theme, onToggleTheme }: LandingPageProps) {
  const rail = useRef<HTMLElement>(null);
  const { chapter, isScrolled } = useVisitor(rail);
  // Behind the film it would be drawn for nobody, while the film needs the machine.
  const [hasScenery, setHasScenery] = useState(false);
  useEffect(() => afterIntro(() => setHasScenery(true)), []);

  return (
    <>
      {hasScenery && <Scenery />}
      <LandingHeader theme={theme} onToggleTheme={onToggleTheme} isScrolled={isScrolled} />
      <Chapters theme={theme} />
      <ChapterRail ref={rail} present={chapter} />
    </>
  );
}

/** Not drawn again while the visitor goes from one to the next. */
const Chapters = memo(function Chapters({ theme }: Pick<LandingPageProps, 'theme'>) {
  return (
    <main className="pv-promo-chapters">
      <HeroChapter />
      <SummaryChapter />
      <AskChapter />
      <ConferenceChapter theme={theme} />
      <CapabilitiesChapter />
      <ClosingChapter />
    </main>
  );
});
