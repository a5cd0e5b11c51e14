// A title whose letters enter one after the other. Read aloud, and copied, it is one text.
import type { CSSProperties } from 'react';

/** `text` comes apart into letters; a line breaks between words only. */
export function Words({ text, language }: { text: string; language: string }) {
  const words = wordsOf(text, language);
  return (
    <>
      <span className="pv-sr-only">{text}</span>
      {/* By its text: another language enters as the first one did. */}
      <span key={text} aria-hidden="true">
        {words.map((word, index) =>
          word === ' ' ? (
            ' '
          ) : (
            <span key={index} className="pv-promo-word">
              {Array.from(word, (letter, place) => (
                <span key={place} className="pv-promo-letter" style={entrance(words, index, place)}>
                  {letter}
                </span>
              ))}
            </span>
          ),
        )}
      </span>
    </>
  );
}

/** Letters enter in their order, the first title's on a wave. */
function entrance(words: string[], word: number, place: number): CSSProperties {
  const letter = words.slice(0, word).join('').length + place;
  return { '--pv-letter': letter, '--pv-swing': Math.sin(0.55 * letter) } as CSSProperties;
}

/** Japanese is broken between phrases: an ending in hiragana belongs to the word before it, and so does the rest of a compound. */
function endsPhrase(segment: string, before: string): boolean {
  if (/[ 、。]$/.test(before)) return false;
  return (
    /^\p{Script=Hiragana}+$/u.test(segment) ||
    (/^\p{Script=Han}/u.test(segment) && /\p{Script=Han}$/u.test(before))
  );
}

/** Words with the marks and endings that belong to them, and the blanks between them. */
export function wordsOf(text: string, language: string): string[] {
  const words: string[] = [];
  for (const { segment, isWordLike } of new Intl.Segmenter(language, { granularity: 'word' }).segment(text)) {
    const before = words.at(-1);
    const isEnding = language === 'ja' && before !== undefined && endsPhrase(segment, before);
    if (segment.trim() === '') words.push(' ');
    else if ((isWordLike && !isEnding) || before === undefined || before === ' ') words.push(segment);
    else words[words.length - 1] += segment;
  }
  return words;
}
