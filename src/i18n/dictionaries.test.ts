import { describe, expect, test } from 'vitest';
import { translationsEn as en } from './en';
import { translationsEs as es } from './es';
import { translationsFr as fr } from './fr';
import { translationsJa as ja } from './ja';
import { translationsKo as ko } from './ko';
import { translationsZh as zh } from './zh';

const all = 'zh en ja ko es fr';

/** Meant to be empty: the screen shows nothing there. */
const empty = {
  'moment.preview.done': all,
  'labels.role.unknown': all,
  'labels.attendance.unknown': all,
  'labels.riskSeverity.unknown': all,
  'labels.riskStatus.unknown': all,
  'record.review.unitItems': 'en es fr', // counts stand without a unit there
};

/** Joined to other text by code, so they bring the blank between the two. No other text begins or ends with one. */
const joined = {
  'recorder.momentTitlePrefix': all,
  'record.weekCount': all,
  'record.fallbackTitleSuffix': 'en ko es fr',
  'summary.answer': 'en ko es fr',
  'profile.radarSeparator': 'en ko es fr',
  'suggestions.detectedPrefix': 'en es fr',
  'suggestions.detectedSuffix': 'en es fr',
  'suggestions.detectedSuffixUnknownRole': 'en es fr',
};

/** The first text names a button, a heading or a document by the second one, or is the same. */
const quotations: [string, string, string][] = [
  ['timeline.noDayResultsHint', 'timeline.clearDate', all],
  ['suggestions.skip.input_required', 'suggestions.acceptAction.voiceprint', all],
  ['suggestions.createAction.profile_relation', 'profile.relationsTitle', all],
  ['detail.generateFailedRetry', 'common.retry', 'zh en es fr'],
  ['login.agreement', 'legal.termsTitle', all],
  ['login.agreement', 'legal.privacyTitle', all],
  ['sessionUi.newChatFallback', 'chat.newSession', all],
  ['record.review.tooltip', 'record.review.hoursUnit', all],
];

const textsOf = (node: object, path = ''): [string, string][] =>
  Object.entries(node).flatMap(([name, value]) =>
    typeof value === 'string' ? [[path + name, value]] : textsOf(value ?? {}, `${path}${name}.`),
  );
const markupOf = (text = '') => (text.match(/\{\{\w+\}\}|<.*?>/g) ?? []).sort().join(' ');
const english = new Map(textsOf(en));

describe.each(Object.entries({ zh, en, ja, ko, es, fr }))('%s', (language, dictionary) => {
  const texts = new Map(textsOf(dictionary));
  const keysWhere = (holds: (text: string, key: string) => boolean) =>
    new Set([...texts].filter(([key, text]) => holds(text, key)).map(([key]) => key));
  const listed = (table: Record<string, string>) =>
    new Set(Object.keys(table).filter((key) => table[key]?.includes(language)));

  test('has every key', () => expect(new Set(texts.keys())).toEqual(new Set(english.keys())));
  test('has every text', () => expect(keysWhere((text) => !text)).toEqual(listed(empty)));
  test('has the same placeholders and tags', () =>
    expect(keysWhere((text, key) => markupOf(text) !== markupOf(english.get(key)))).toEqual(new Set()));
  test('keeps the blanks of joined texts', () =>
    expect(keysWhere((text) => text !== text.trim())).toEqual(listed(joined)));
  test.each(quotations.filter(([, , where]) => where.includes(language)))('%s quotes %s', (text, quoted) =>
    expect(texts.get(text)?.toLowerCase()).toContain(texts.get(quoted)?.toLowerCase()),
  );
  test.skipIf('zh ja'.includes(language))('holds no Chinese', () =>
    expect(keysWhere((text) => /\p{Script=Han}/u.test(text))).toEqual(new Set()),
  );
});
