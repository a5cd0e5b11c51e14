// How an answer finds and writes somebody's own words.
import type { ClientLanguage } from '../../core/translations';
import { clip, escaped } from '../../minutes/wording';
import { nameKey } from '../names';

interface Punctuation {
  quote: (words: string) => string;
  aside: (words: string) => string;
  comma: string;
  colon: string;
}

export function punctuationOf(language: ClientLanguage): Punctuation {
  const isWide = language === 'zh' || language === 'ja';
  return {
    quote: (words) => (isWide ? `「${words}」` : `“${words}”`),
    aside: (words) => (isWide ? `（${words}）` : ` (${words})`),
    comma: isWide ? (language === 'zh' ? '，' : '、') : ', ',
    colon: isWide ? '：' : language === 'fr' ? ' : ' : ': ',
  };
}

/** "pricing" is found by "price", but "Priya" is not. */
export function formsOf(words: readonly string[]): RegExp[] {
  return words.map((word) => {
    const stem = nameKey(word).replace(/(?<=\p{L}{3})(?:ing|ies|es|ed|s|e|y)$/u, '');
    return new RegExp(`(?<![a-z])${stem.replace(/[^\p{L}\p{N}]/gu, '.')}`, 'u');
  });
}

const longestQuote = 500;

/** In one line of an answer, which is Markdown. */
export function plain(words: string): string {
  return escaped(clip(words, longestQuote).replace(/\s+/g, ' '));
}
