// The inside of the thread that reads: takes the words of one moment after the other, and answers what they come to.
import { parentPort } from 'node:worker_threads';
import type { MomentWords, TextKind } from '../minutes/words';
import { textOfPdf } from './pdf';
import type { AboutMaterial } from '../minutes/minutes';
import { read, type Reading } from './read';

export interface Written {
  in: 'sources';
  texts: (string | { pdf: string })[];
  kind: TextKind;
}

export interface ToRead {
  words: MomentWords | Written;
  about: AboutMaterial;
}

/** A thick book. Whoever writes more finds all of it again, but only this much in the minutes. */
const mostLetters = 300_000;

async function answer({ words, about }: ToRead): Promise<Reading | undefined> {
  if (words.in !== 'sources') return read(words, about);
  const texts: string[] = [];
  for (const text of words.texts)
    texts.push(typeof text === 'string' ? text : await textOfPdf(text.pdf, mostLetters));
  const text = texts
    .map((one) => one.trim())
    .filter(Boolean)
    .join('\n\n')
    .slice(0, mostLetters);
  return /[\p{L}\p{N}]/u.test(text) ? read({ in: 'text', text, kind: words.kind }, about) : undefined;
}

parentPort?.on('message', async (toRead: ToRead) => parentPort?.postMessage(await answer(toRead)));
