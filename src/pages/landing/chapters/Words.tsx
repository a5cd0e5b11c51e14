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

/** Words with the marks that belong to them, and the blanks between them. */
function wordsOf(text: string, language: string): string[] {
  const words: string[] = [];
  for (const { segment, isWordLike } of new Intl.Segmenter(language, { granularity: 'word' }).segment(text)) {
    const before = words.at(-1);
    if (segment.trim() === '') words.push(' ');
    else if (isWordLike || before === undefined || before === ' ') words.push(segment);
    else words[words.length - 1] += segment;
  }
  return words;
}
