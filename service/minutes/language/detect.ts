// Which language a text is in, from its script and its most frequent words.
import { anyLanguage } from './anyLanguage';
import { chinese } from './chinese';
import { english } from './english';
import type { SpokenLanguage } from './language';
import { spanish } from './spanish';

/** Enough to be sure, little enough to cost nothing. */
const sampleLength = 20_000;

const commonWords: [tag: string, words: RegExp][] = [
  ['en', /\b(?:the|and|of|to|is|that|we|you|it|in|for|this|have|are|i)\b/gi],
  ['es', /\b(?:el|la|los|que|de|en|y|un|una|es|por|con|para|se|las)\b/gi],
  ['fr', /\b(?:le|la|les|et|de|des|un|une|est|que|pour|dans|nous|vous|je)\b/gi],
  ['de', /\b(?:der|die|das|und|ist|wir|ich|nicht|ein|eine|zu|mit|auf|den|es)\b/gi],
  ['it', /\b(?:il|che|di|e|un|una|è|per|non|con|sono|la|si|del|le)\b/gi],
  ['pt', /\b(?:o|que|de|e|um|uma|é|para|não|com|os|as|em|do|da)\b/gi],
];

export function detectLanguage(text: string, tagged = ''): SpokenLanguage {
  const sample = text.slice(0, sampleLength);
  const count = (pattern: RegExp) => (sample.match(pattern) ?? []).length;
  const letters = count(/\p{L}/gu);
  if (count(/[\p{Script=Hiragana}\p{Script=Katakana}]/gu) > letters * 0.1) return anyLanguage('ja');
  if (count(/\p{Script=Hangul}/gu) > letters * 0.2) return anyLanguage('ko');
  // One Chinese character says as much as several Latin letters: product names don't make a meeting English.
  if (count(/\p{Script=Han}/gu) > letters * 0.2) return chinese;
  if (count(/[a-z]/gi) < letters * 0.7) return anyLanguage(tagged);

  const scores = commonWords.map(([tag, words]) => ({ tag, score: count(words) }));
  const best = scores.reduce((one, other) => (other.score > one.score ? other : one));
  if (best.tag === 'es') return spanish;
  return best.tag === 'en' || best.score === 0 ? english : anyLanguage(best.tag);
}
