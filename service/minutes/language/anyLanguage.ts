// A language without word lists here. What holds in every script: words, sentences, question marks. It promises and decides nothing.
import type { SpokenLanguage, Word } from './language';

export function anyLanguage(tag: string): SpokenLanguage {
  // Made for the language: scripts without spaces are taken apart by its dictionary.
  const segmenter = new Intl.Segmenter(tag || undefined, { granularity: 'word' });
  return {
    tag,
    deadlinesHeading: '',
    wordSpace: /^(?:ja|th|lo|km|my)/.test(tag) ? '' : ' ',
    tidy: (text) => text.replace(/\s+/g, ' ').trim(),
    withoutLeadIn: (text) => text,
    gist: (text) => text,
    contentWords: (text) => contentWords(text, segmenter),
    isQuestion: (text) => /[?？؟]["'”’」』)]*$/.test(text),
    isUnfinished: (text) => /[,、،]$/.test(text),
    read: (text) => (/[?？؟]["'”’」』)]*$/.test(text) ? { does: 'ask', isChoice: false } : { does: 'tell' }),
    reply: () => 'other',
    valuesIn: (text) => contentWords(text, segmenter).map(({ key }) => key),
    namesIn: () => [],
    findDates: () => [],
    relationIn: () => undefined,
    goalIn: () => undefined,
    leansOnOthers: () => false,
    pointsBack: () => false,
    describeShare: (percent) => `${percent}%`,
    list: (items) => items.join(', '),
  };
}

function contentWords(text: string, segmenter: Intl.Segmenter): Word[] {
  // Without a list of them, the little words of a language are recognised by their length.
  const longestLittleWord = 4;
  const words: Word[] = [];
  let end = -1;
  for (const { segment, index, isWordLike } of segmenter.segment(text)) {
    const isDense = /[\p{Script=Han}\p{Script=Katakana}\p{Script=Hangul}]/u.test(segment);
    const longEnough = isDense ? segment.length > 1 : segment.length > longestLittleWord;
    if (!isWordLike || !longEnough || /^\p{Script=Hiragana}+$|^[\d.,]+$/u.test(segment)) continue;
    words.push({
      key: segment.toLowerCase(),
      shown: segment,
      isThing: true,
      joined: index === end || (index === end + 1 && text[end] === ' '),
    });
    end = index + segment.length;
  }
  return words;
}
