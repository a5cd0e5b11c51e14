import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';

/** Names the browser's tab for what the page shows; a page without such a name goes by what kind of page it is. */
export function usePageTitle(name: string | undefined): void {
  // A new language or address brings back the general title, and then this one.
  useTranslation();
  useEffect(() => {
    if (name) document.title = `${name} - Parlevo`;
  });
}
