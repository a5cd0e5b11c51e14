import { siteFiling } from '../../core/config/siteFiling';

/** Some countries want a website's registration shown on its public pages. */
export function FilingFooter() {
  if (!siteFiling) return null;
  return (
    <footer className="pv-filing">
      <a href={siteFiling.url} target="_blank" rel="noreferrer">
        {siteFiling.number}
      </a>
    </footer>
  );
}
