import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';

let pageTitle = '';
let activity = '';

function showTitle(): void {
  document.title = activity ? `● ${activity} · ${pageTitle}` : pageTitle;
}

/** Every page names the browser's tab by this function. */
export function setPageTitle(title: string): void {
  pageTitle = title;
  showTitle();
}

/** What goes on in this tab, whatever page it shows: whoever has many tabs finds it again. Empty when it is over. */
export function setTabActivity(name: string): void {
  if (name === activity) return;
  activity = name;
  showTitle();
}

/** Names the browser's tab for what the page shows; a page without such a name goes by what kind of page it is. */
export function usePageTitle(name: string | undefined): void {
  // A new language or address brings back the general title, and then this one.
  useTranslation();
  useEffect(() => {
    if (name) setPageTitle(`${name} - Parlevo`);
  });
}
