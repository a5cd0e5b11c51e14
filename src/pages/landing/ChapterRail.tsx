// Beside the page: its chapters, how far the visitor has come, and the way to each.
import type { Ref } from 'react';
import { useTranslation } from 'react-i18next';
import { prefersReducedMotion } from '../../core/ui/reducedMotion';
import { landingChapters, type ChapterId } from './chapters/landingChapters';
import './chapterRail.css';

/**
 * The ref goes to the nav element itself, so whoever draws the rail can reach it; LandingPage
 * hands the same ref to useVisitor, and the chapter from there comes back as present. A click
 * looks up the element whose id is the chapter's id, so the two must agree: where none is found,
 * nothing scrolls.
 */
export function ChapterRail({ ref, present }: { ref: Ref<HTMLElement>; present: ChapterId }) {
  const { t } = useTranslation();
  // The numbers come from the place in landingChapters, not from the chapter: index 0 gives "01",
  // index 9 would give "10". A new order numbers them anew.
  return (
    <nav ref={ref} className="pv-promo-rail">
      <span className="pv-promo-rail__eyebrow" aria-hidden="true">
        CHAPTER
      </span>
      {landingChapters.map(({ id, name, title }, index) => (
        <button
          key={id}
          type="button"
          className={`pv-promo-rail__step ${id === present ? 'pv-promo-rail__step--active' : ''}`}
          aria-label={`${t(name)} ${t(title)}`}
          aria-current={id === present ? 'true' : undefined}
          title={t(title)}
          onClick={() =>
            document
              .getElementById(id)
              ?.scrollIntoView({ behavior: prefersReducedMotion() ? 'instant' : 'smooth', block: 'start' })
          }
        >
          <span className="pv-promo-rail__name">{t(name)}</span>
          <span className="pv-promo-rail__note">{t(title)}</span>
          <span className="pv-promo-rail__number" aria-hidden="true">
            {String(index + 1).padStart(2, '0')}
          </span>
          <span className="pv-promo-rail__dot" />
        </button>
      ))}
    </nav>
  );
}
