// The workbench of the interface kit and the skins, in development only: every component in every state, in any skin,
// appearance and language, at any width. The toolbar's page shows the specimens in a frame of the chosen width, so that
// the stylesheet's breakpoints apply; `/gallery?view=specimens&skin=ink&appearance=dark&lang=en` shows them alone.
import { lazy, Suspense, useEffect, useState } from 'react';
import { useSearchParams } from 'react-router';
import { applyDocumentLanguage, i18n, loadAllLanguages } from '../../core/language/i18n';
import { isSupportedLanguage, languageCodes } from '../../core/language/languages';
import { SegmentedTabs } from '../../core/ui/SegmentedTabs';
import { isSkinId, skinIds } from '../../core/ui/skinIds';
import { useSkinStore } from '../../skins/skinStore';
import { Specimens } from './Specimens';
import './gallery.css';

/** With the record page's own views, which the specimens don't need. */
const RecordStage = lazy(async () => ({ default: (await import('./record/RecordStage')).RecordStage }));

const widths = { phone: 390, tablet: 768, laptop: 1280, full: undefined };
type Width = keyof typeof widths;

export function GalleryPage() {
  const [query] = useSearchParams();
  const view = query.get('view');
  return view ? <ViewAsAsked view={view} query={query} /> : <Workbench />;
}

function Workbench() {
  const [skin, setSkin] = useState<string>('default');
  const [appearance, setAppearance] = useState<'light' | 'dark'>('light');
  const [language, setLanguage] = useState('en');
  const [width, setWidth] = useState<Width>('full');
  const address = `?${new URLSearchParams({ view: 'specimens', skin, appearance, lang: language })}`;
  return (
    <div className="gallery-workbench">
      <header className="gallery-toolbar">
        <Choice label="Skin" value={skin} options={skinIds} onChange={setSkin} />
        <Choice label="Language" value={language} options={languageCodes} onChange={setLanguage} />
        <SegmentedTabs
          ariaLabel="Appearance"
          value={appearance}
          onChange={setAppearance}
          tabs={[
            { value: 'light', label: 'Light' },
            { value: 'dark', label: 'Dark' },
          ]}
        />
        <SegmentedTabs
          ariaLabel="Width"
          value={width}
          onChange={setWidth}
          tabs={(Object.keys(widths) as Width[]).map((value) => ({ value, label: widths[value] ?? 'Full' }))}
        />
      </header>
      {/* oxlint-disable-next-line react/iframe-missing-sandbox -- It shows this very page. */}
      <iframe title="Specimens" src={address} style={{ width: widths[width] ?? '100%' }} />
    </div>
  );
}

function Choice({
  label,
  value,
  options,
  onChange,
}: {
  label: string;
  value: string;
  options: readonly string[];
  onChange: (value: string) => void;
}) {
  return (
    <select
      className="pv-select"
      aria-label={label}
      value={value}
      onChange={(event) => onChange(event.target.value)}
    >
      {options.map((option) => (
        <option key={option}>{option}</option>
      ))}
    </select>
  );
}

/** Sets the stores directly: looking at a skin here must not change the developer's own choice. */
function ViewAsAsked({ view, query }: { view: string; query: URLSearchParams }) {
  const skin = query.get('skin');
  const appearance = query.get('appearance') === 'dark' ? 'dark' : 'light';
  const language = query.get('lang') ?? 'en';

  useEffect(() => {
    useSkinStore.setState({ skinId: isSkinId(skin) ? skin : 'default', appearance });
  }, [skin, appearance]);

  useEffect(() => {
    if (!isSupportedLanguage(language)) return;
    void loadAllLanguages().then(async () => {
      await i18n.changeLanguage(language);
      applyDocumentLanguage(language);
    });
  }, [language]);

  if (view !== 'record') return <Specimens />;
  return (
    <Suspense>
      <RecordStage query={query} />
    </Suspense>
  );
}
