// The words of a PDF file, as its author wrote them.
import fs from 'node:fs/promises';
import { getDocumentProxy } from 'unpdf';

/** Empty for a file that is damaged, locked, or made of pictures. Reads no page more once it has so many letters. */
export async function textOfPdf(file: string, enough: number): Promise<string> {
  try {
    const pdf = await getDocumentProxy(new Uint8Array(await fs.readFile(file)), { verbosity: 0 });
    let text = '';
    for (let number = 1; number <= pdf.numPages && text.length < enough; number += 1) {
      // One after the other: a book would fill the memory.
      const { items } = await (await pdf.getPage(number)).getTextContent();
      const lines = items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join('');
      text += `${joinLines(lines)}\n\n`;
    }
    await pdf.cleanup();
    return text;
  } catch {
    return '';
  }
}

/** A line this full goes on in the next one; a shorter one ends a paragraph or is a heading. */
const fullLine = 0.75;

/** A page knows lines only, no paragraphs. */
function joinLines(page: string): string {
  const lines = page.split('\n').map((line) => line.trim());
  const width = Math.max(...lines.map((line) => line.length));
  return lines
    .map((line) => {
      const goesOn = line.length > width * fullLine && !/[.!?:。！？：]$/.test(line);
      if (!goesOn) return `${line}\n`;
      if (/[\p{L}]-$/u.test(line)) return line.slice(0, -1);
      return /\p{Script=Han}$/u.test(line) ? line : `${line} `;
    })
    .join('')
    .trim();
}
