/*
 * Asks for the dictation capabilities once after mounting, and renders a line only when the answer
 * names languages and the interface's own isn't among them. Until then, or without an answer, it
 * renders nothing.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { currentLanguage } from '../../core/language/i18n';
import { cachedDictationCapabilities } from './dictationCapabilities';

/** Says which languages are understood to somebody who will probably speak another one. */
export function SpokenLanguages({ className }: { className: string }) {
  const { t } = useTranslation();
  const [understood, setUnderstood] = useState<readonly string[]>([]);
  useEffect(() => {
    void cachedDictationCapabilities().then((answer) => setUnderstood(answer?.spoken_languages ?? []));
  }, []);
  const own = currentLanguage();
  if (understood.length === 0 || understood.includes(own)) return null;
  const names = new Intl.DisplayNames(own, { type: 'language' });
  // With English as the interface language, `de` and `fr` become "German and French".
  const languages = new Intl.ListFormat(own).format(understood.map((code) => names.of(code) ?? code));
  return <p className={className}>{t('record.spokenLanguages', { languages })}</p>;
}
