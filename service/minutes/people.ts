// Who "Tom" or "思雨" is: the speakers, and the people whom they call by name.
import type { ClientLanguage } from '../core/translations';
import type { SpokenLanguage, NameLookup } from './language/language';
import type { Line } from './words';

/** Names of voices that can only be told apart; the client says the same while somebody records. */
const speakerWords: Record<ClientLanguage, string> = {
  en: 'Speaker',
  zh: '说话人',
  ja: '発言者',
  ko: '발화자',
  es: 'Hablante',
  fr: 'Intervenant',
};

export function nameOfStranger(language: ClientLanguage, speakerId: string): string {
  return `${speakerWords[language]} ${speakerId}`;
}

/** Other recognisers have words of their own. */
const placeholder = new RegExp(
  `^(?:${Object.values(speakerWords).join('|')}|unknown|guest|发言人|未知|話者|화자|locuteur)\\s*[\\dA-Z]*$`,
  'i',
);

export function isRealName(name: string | undefined): name is string {
  return Boolean(name?.trim()) && !placeholder.test(name ?? '');
}

export function knownPeople(lines: readonly Line[], language: SpokenLanguage): NameLookup {
  const fullNames = new Set(lines.map(({ speaker }) => speaker?.displayName).filter(isRealName));
  const people = new Map<string, string | undefined>();
  // A form that fits two people names neither.
  const add = (form: string, name: string) =>
    people.set(form, people.has(form) && people.get(form) !== name ? undefined : name);
  for (const name of fullNames) {
    add(name.toLowerCase(), name);
    for (const form of shortForms(name)) add(form, name);
  }

  const text = lines.map((line) => line.text).join('\n');
  const words = new Set(text.match(/\p{L}+/gu));
  for (const called of new Set(language.namesIn(text))) {
    const form = called.toLowerCase();
    const isAlsoAWord = form !== called && words.has(form);
    if (!people.has(form) && !isAlsoAWord) people.set(form, called);
  }
  return (spoken) => people.get(spoken.toLowerCase());
}

function shortForms(name: string): string[] {
  if (/^\p{Script=Han}{2,4}$/u.test(name)) {
    const surname = name.charAt(0);
    const titles = ['老师', '总', '工', '经理', '主任', '教授', '医生'].map((title) => surname + title);
    return [...(name.length > 2 ? [name.slice(1)] : []), `小${surname}`, `老${surname}`, ...titles];
  }
  const [first = ''] = name.toLowerCase().split(/\s+/);
  return first.length > 1 && first !== name.toLowerCase() ? [first] : [];
}
