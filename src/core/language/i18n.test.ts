import fs from 'node:fs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { loadDictionary } from './dictionaries';
import {
  applySkinCopyOverlay,
  currentLanguage,
  currentLocale,
  detectInitialLanguage,
  i18n,
  loadAllLanguages,
  setLanguage,
  startLanguage,
} from './i18n';
import { languageCodes } from './languages';
import { mergeTexts } from './overlay';

const document = { documentElement: { lang: '' } };
const shell = { setLanguage: vi.fn() };

// New storage for each test, so that a choice stored by one doesn't decide the start language of
// another.
beforeEach(() => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  vi.stubGlobal('document', document);
  vi.stubGlobal('window', { parlevoDesktop: { locale: shell } });
});
afterEach(() => vi.unstubAllGlobals());

test.each(languageCodes)('the page can say in %s that its texts are missing', async (language) => {
  const { serviceUnreachable, crashReload } = (await loadDictionary(language)).errors;
  const page = fs.readFileSync(new URL('../../../index.html', import.meta.url), 'utf8');
  // The page keeps its own copy of two texts per language, as an indented line such as `ko: ['…',
  // '…']`. Changing either text in a dictionary means changing index.html too; without a match the
  // result is undefined and the test fails.
  const ownTexts = new RegExp(`\\n +${language}: \\[\\s*'(.+)',\\s*'(.+)',?\\s*\\]`).exec(page);
  expect(ownTexts?.slice(1)).toEqual([serviceUnreachable, crashReload]);
});

describe('the language to start with', () => {
  // Only the first two letters count, in lower case: ZH-TW gives zh. An unknown pt gives en, no
  // browser language at all gives zh, and a stored de is passed over for the browser's fr.
  test.each([
    ['fr-CA', null, 'fr'],
    ['ZH-TW', null, 'zh'],
    ['pt-BR', null, 'en'],
    [undefined, null, 'zh'],
    ['fr-CA', 'ko', 'ko'],
    ['fr-CA', 'de', 'fr'],
  ])('a browser in %s with %s stored starts in %s', (browser, stored, expected) => {
    vi.stubGlobal('navigator', { language: browser });
    if (stored) localStorage.setItem('parlevo.lang', stored);
    expect(detectInitialLanguage()).toBe(expected);
  });
});

test('a switch reaches the texts, the page, the shell and the next start', async () => {
  await startLanguage('en');
  // Makes sure that the Korean text below comes from the switch.
  expect(i18n.t('summary.assignee')).not.toBe('담당자');

  await setLanguage('ko');
  expect(i18n.t('summary.assignee')).toBe('담당자');
  expect([currentLanguage(), currentLocale(), document.documentElement.lang]).toEqual([
    'ko',
    'ko-KR',
    'ko-KR',
  ]);
  expect(shell.setLanguage).toHaveBeenLastCalledWith('ko');
  expect(detectInitialLanguage()).toBe('ko');
});

test('of two quick choices the last one holds', async () => {
  await startLanguage('en');
  // The second call sets the chosen language while the first still awaits its texts, so French
  // returns before it changes anything.
  await Promise.all([setLanguage('fr'), setLanguage('es')]);
  expect([currentLanguage(), document.documentElement.lang]).toEqual(['es', 'es-ES']);
});

test('a name is shown as it is written', async () => {
  await startLanguage('en');
  expect(i18n.t('impersonation.banner', { name: 'Ana <b> & Co' })).toBe('Viewing as Ana <b> & Co');
});

test('no line of French begins with a question mark', async () => {
  await startLanguage('fr');
  // No-break spaces are expected inside both quotation marks and before the question mark.
  expect(i18n.t('timeline.deleteTitle', { title: 'Marées' })).toBe('Supprimer «\u00a0Marées\u00a0»\u00a0?');
});

test('a skin replaces single texts until the next skin comes, in languages that load later too', async () => {
  await startLanguage('en');
  // The untouched `nav.timeline` shows that neighbours of a replaced text stay.
  await applySkinCopyOverlay({ en: { nav: { chat: 'Purr' } }, ja: { nav: { chat: 'ニャー' } } });
  await loadAllLanguages();
  expect([i18n.t('nav.chat'), i18n.t('nav.timeline'), i18n.getFixedT('ja')('nav.chat')]).toEqual([
    'Purr',
    'Timeline',
    'ニャー',
  ]);

  // Without an argument the empty overlay applies, and registered languages are built again from
  // their plain dictionaries.
  await applySkinCopyOverlay();
  expect(i18n.t('nav.chat')).toBe('Chat');
  expect(i18n.getFixedT('ja')('nav.chat')).not.toBe('ニャー');
});

test('only plain objects merge; everything else replaces', () => {
  const base = { a: { b: 'text', c: ['x'] }, d: 'text', e: { f: 'text' } };
  expect(mergeTexts(base, { a: { c: ['y'] }, d: { g: 'new' }, e: 'new' })).toEqual({
    a: { b: 'text', c: ['y'] },
    d: { g: 'new' },
    e: 'new',
  });
  // Dictionaries are loaded once and kept, so a merge that wrote into its base would make a skin's
  // texts permanent.
  expect(base.a.c).toEqual(['x']);
});
