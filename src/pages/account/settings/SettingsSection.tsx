/*
 * Draws a titled settings card; the generated id names the section by its heading and stays unique
 * with several on one page.
 */
import { useId, type ReactNode } from 'react';

/** A card with a heading above it. */
export function SettingsSection({ title, children }: { title: string; children: ReactNode }) {
  const id = useId();
  return (
    <section aria-labelledby={id}>
      <h2 id={id} className="pv-settings__title">
        {title}
      </h2>
      <div className="pv-card pv-settings__card">{children}</div>
    </section>
  );
}
