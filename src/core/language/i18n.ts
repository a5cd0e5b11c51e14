// The interface language: chosen at start, switched by the user, told to the page and the desktop shell.
import { createInstance, type PostProcessorModule } from 'i18next';
import { initReactI18next } from 'react-i18next';
import { localeBridge } from '../platform/desktopBridge';
import { isPlainObject } from '../util/isPlainObject';
import { readStored, writeStored } from '../util/storage';
import { loadDictionary } from './dictionaries';
import { isSupportedLanguage, languageCodes, languages, type Language } from './languages';
import { mergeTexts, type CopyOverlay } from './overlay';

const storageKey = 'parlevo.lang';
/** The product's own language: spoken where nothing else is known, and for texts that the current one lacks. */
const fallbackLanguage: Language = 'zh';

/** Views use `useTranslation`; other code takes its texts here. */
export const i18n = createInstance();

const noOverlay: CopyOverlay = {};
let copyOverlay = noOverlay;
let chosenLanguage: Language | undefined;

/** French has a space before these marks, at which no line may be broken. */
const frenchMarks: PostProcessorModule = {
  type: 'postProcessor',
  name: 'french-marks',
  process: (text: string) =>
    currentLanguage() === 'fr' ? text.replace(/ ([;:!?»])/g, '\u00a0$1').replace(/« /g, '«\u00a0') : text,
};

/** Completes when the first texts are there: nothing may be drawn before. */
export async function startLanguage(language: Language = detectInitialLanguage()): Promise<void> {
  const dictionary = await loadDictionary(language);
  await i18n
    .use(initReactI18next)
    .use(frenchMarks)
    .init({
      lng: language,
      fallbackLng: fallbackLanguage,
      resources: { [language]: { translation: dictionary } },
      initAsync: false,
      nsSeparator: false,
      postProcess: frenchMarks.name,
      // Views render texts as text, so names must not arrive escaped.
      interpolation: { escapeValue: false },
      react: { useSuspense: false },
    });
  applyDocumentLanguage(currentLanguage());
}

/** A stored choice wins; else the browser's language, English when that is none of ours. */
export function detectInitialLanguage(): Language {
  const stored = readStored(storageKey);
  if (isSupportedLanguage(stored)) return stored;
  const preferred = globalThis.navigator?.language;
  if (!preferred) return fallbackLanguage;
  const code = preferred.slice(0, 2).toLowerCase();
  return isSupportedLanguage(code) ? code : 'en';
}

export function currentLanguage(): Language {
  const code = i18n.language ?? '';
  if (isSupportedLanguage(code)) return code;
  const prefix = code.slice(0, 2);
  return isSupportedLanguage(prefix) ? prefix : fallbackLanguage;
}

export function currentLocale(): string {
  return languages[currentLanguage()].locale;
}

/** Immediate once `loadAllLanguages` has run; before that the page keeps its language until the texts are there. */
export function setLanguage(language: Language): Promise<void> {
  writeStored(storageKey, language);
  return showLanguage(language);
}

/** The tabs of a browser speak one language: what is chosen in one of them holds in all. */
export function followLanguageOfOtherTabs(): void {
  addEventListener('storage', ({ key, newValue }) => {
    // Without a connection this tab keeps its own for now.
    if (key === storageKey && isSupportedLanguage(newValue)) showLanguage(newValue).catch(() => {});
  });
}

async function showLanguage(language: Language): Promise<void> {
  chosenLanguage = language;
  await registerLanguage(language);
  // Chosen again while the texts were on their way: the last choice holds.
  if (chosenLanguage !== language) return;
  await i18n.changeLanguage(language);
  applyDocumentLanguage(language);
}

export function applyDocumentLanguage(language: Language): void {
  if (globalThis.document) document.documentElement.lang = languages[language].locale;
  localeBridge()?.setLanguage(language);
}

/** Fetches the languages that are not in use, so that a switch is immediate and `i18n.getFixedT` knows all of them. */
export async function loadAllLanguages(): Promise<void> {
  // One after the other, or on a slow line the page that now stands waits behind them for what it shows.
  // oxlint-disable-next-line no-await-in-loop
  for (const language of languageCodes) await registerLanguage(language);
}

/** Puts the active skin's own texts in place; a skin without any brings the plain ones back. */
export async function applySkinCopyOverlay(overlay = noOverlay): Promise<void> {
  if (overlay === copyOverlay) return;
  copyOverlay = overlay;
  const registered = languageCodes.filter((language) => i18n.hasResourceBundle(language, 'translation'));
  await Promise.all(registered.map(putTexts));
  // Views take the new texts when the language changes, even to itself.
  await i18n.changeLanguage(currentLanguage());
}

async function registerLanguage(language: Language): Promise<void> {
  if (!i18n.hasResourceBundle(language, 'translation')) await putTexts(language);
}

async function putTexts(language: Language): Promise<void> {
  const plain = await loadDictionary(language);
  const changes = copyOverlay[language];
  const texts = isPlainObject(changes) ? mergeTexts(plain, changes) : plain;
  i18n.removeResourceBundle(language, 'translation');
  i18n.addResourceBundle(language, 'translation', texts);
}
