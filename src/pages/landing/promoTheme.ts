// The landing page is light or dark by the visitor's choice, whatever the skin and appearance of the app.
import { useLayoutEffect, useState } from 'react';
import { readStored, writeStored } from '../../core/util/storage';

export type PromoTheme = 'light' | 'dark';

const storageKey = 'parlevo.promo_theme';

export function hasChosenPromoTheme(): boolean {
  return readStored(storageKey) !== null;
}

/** The theme stands at the root from the first drawing on: the pictures read their colours there. */
export function usePromoTheme(): [PromoTheme, choose: (theme: PromoTheme) => void] {
  const [theme, setTheme] = useState<PromoTheme>(() => {
    const stored = readStored(storageKey) === 'dark' ? 'dark' : 'light';
    showAtRoot(stored);
    return stored;
  });
  useLayoutEffect(() => {
    showAtRoot(theme);
    return () => showAtRoot('light');
  }, [theme]);

  function choose(next: PromoTheme) {
    writeStored(storageKey, next);
    setTheme(next);
  }
  return [theme, choose];
}

function showAtRoot(theme: PromoTheme): void {
  if (theme === 'dark') document.documentElement.dataset.promoTheme = 'dark';
  else delete document.documentElement.dataset.promoTheme;
}
