/*
 * Draws the bar over the landing page, with its links, the language choice and a button for the
 * theme. Theme and scroll position come in as props, and a click on the button goes back to the
 * owner through onToggleTheme. The one state kept here is whether the hint beside that button is
 * still wanted; once it has run its time or the button is pressed, it stays away for as long as
 * the header is mounted.
 */
import { Moon, Sun } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { LangSelect } from '../../core/language/LangSelect';
import { routes } from '../../core/routes';
import { BrandWordmark } from '../../core/ui/BrandMark';
import { StartLink } from './chapters/StartLink';
import { hasChosenPromoTheme, type PromoTheme } from './promoTheme';
import './landingHeader.css';

const hintMs = 9000;

interface LandingHeaderProps {
  theme: PromoTheme;
  onToggleTheme: () => void;
  isScrolled: boolean;
}

export function LandingHeader({ theme, onToggleTheme, isScrolled }: LandingHeaderProps) {
  const { t } = useTranslation();
  const [wantsHint, setWantsHint] = useState(() => !hasChosenPromoTheme());
  const hintShows = wantsHint && theme === 'light' && isScrolled;
  // The time runs only while the hint shows. Hidden after 5 seconds because the visitor scrolls
  // back up, it gets the full 9 when it shows again, since the cleanup drops the old timer.
  useEffect(() => {
    if (!hintShows) return;
    const timer = setTimeout(() => setWantsHint(false), hintMs);
    return () => clearTimeout(timer);
  }, [hintShows]);

  const label = t(theme === 'dark' ? 'info.themeToLight' : 'info.themeToDark');
  return (
    <header className={`pv-promo-header ${isScrolled ? 'pv-promo-header--solid' : ''}`}>
      <Link to={routes.home} className="pv-promo-header__brand" aria-label="Parlevo">
        <img src="/products/parlevo.png" alt="" width={30} height={30} />
        <BrandWordmark />
      </Link>
      <Link to={routes.conferences} className="pv-promo-header__conferences">
        {t('info.navConferences')}
      </Link>
      <span className="pv-promo-hint">
        <button
          type="button"
          className="pv-promo-theme-toggle"
          aria-label={label}
          title={label}
          onClick={() => {
            // Without this, a switch to dark and back to light would bring the hint out again.
            setWantsHint(false);
            onToggleTheme();
          }}
        >
          {theme === 'dark' ? <Sun size={17} aria-hidden="true" /> : <Moon size={17} aria-hidden="true" />}
        </button>
        {hintShows && (
          <span className="pv-promo-hint__bubble" aria-hidden="true">
            {t('info.themeHint')}
          </span>
        )}
      </span>
      <LangSelect className="pv-promo-select" />
      <StartLink className="pv-promo-button--small" />
    </header>
  );
}
