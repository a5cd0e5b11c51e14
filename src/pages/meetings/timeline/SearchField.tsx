/*
 * A search input whose text belongs to the parent, except while an input method is composing.
 * Until then ends, the letters stay in local state and `onChange` is not called.
 */
import { Search } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';

export function SearchField({ text, onChange }: { text: string; onChange: (text: string) => void }) {
  const { t } = useTranslation();
  // Letters on their way to a Chinese word are no search yet.
  const [composed, setComposed] = useState<string | null>(null);
  const label = t('timeline.searchPlaceholder');
  return (
    <div className="pv-timeline__search">
      <Search size={16} aria-hidden="true" />
      <input
        type="search"
        className="pv-input"
        placeholder={label}
        aria-label={label}
        value={composed ?? text}
        onChange={({ target, nativeEvent }) => {
          if ((nativeEvent as InputEvent).isComposing) setComposed(target.value);
          else onChange(target.value);
        }}
        onCompositionEnd={({ currentTarget }) => {
          // Drops the draft and reports the finished text together, since the field shows `text`
          // again from here on.
          setComposed(null);
          onChange(currentTarget.value);
        }}
      />
    </div>
  );
}
