import type { ReactNode } from 'react';

/** A text in which the words that were looked for stand out. */
export function FoundWords({ text, query }: { text: string; query: string }): ReactNode {
  const words = query.match(/[\p{L}\p{N}]+/gu);
  if (!words) return text;
  return (
    text
      .split(new RegExp(`(${words.join('|')})`, 'giu'))
      // Every second part is one of the words.
      .map((part, index) => (index % 2 === 0 ? part : <mark key={index}>{part}</mark>))
  );
}
