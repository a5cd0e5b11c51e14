import { useTranslation } from 'react-i18next';
import { currentLanguage, setLanguage } from './i18n';
import { useToast } from '../ui/toast';
import { languageCodes, languages, type Language } from './languages';

interface LangSelectProps {
  className?: string;
  /** The page now speaks the chosen language. */
  onChosen?: () => void;
}

export function LangSelect({ className = '', onChosen }: LangSelectProps) {
  const { t } = useTranslation();
  const showToast = useToast();

  async function choose(language: Language) {
    try {
      await setLanguage(language);
      onChosen?.();
    } catch {
      // Offline before the other languages had arrived; the choice holds from the next start on.
      showToast(t('common.loadFailed'), 'error');
    }
  }

  return (
    <select
      className={`pv-select ${className}`}
      aria-label={t('userMenu.language')}
      value={currentLanguage()}
      onChange={(event) => void choose(event.target.value as Language)}
    >
      {languageCodes.map((code) => (
        <option key={code} value={code} lang={languages[code].locale}>
          {languages[code].label}
        </option>
      ))}
    </select>
  );
}
