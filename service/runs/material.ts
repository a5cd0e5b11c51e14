// What a run has to read: the sound of a moment, or the words that its sources bring along.
import fs from 'node:fs/promises';
import { extractText, getDocumentProxy } from 'unpdf';
import { MomentType, SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { ServiceError } from '../core/errors';
import type { ObjectStore } from '../core/objects';
import type { TextKind } from '../minutes/minutes';
import type { Asset } from '../moments/assets';
import type { Moment, Moments, Source } from '../moments/moments';

export interface WrittenWords {
  text: string;
  kind: TextKind;
}

/** Raises what the user reads about a moment in which nothing can be read. */
export async function wordsOfMoment(
  moment: Moment,
  { moments, objects }: { moments: Moments; objects: ObjectStore },
): Promise<WrittenWords> {
  const sources = moments.sourcesOf(moment.id);
  const texts: string[] = [];
  for (const source of sources) {
    const { asset } = source;
    texts.push(isPdf(asset) ? await textOfPdf(objects.fileOf(asset.objectKey)) : moments.wordsOf(source));
  }
  const text = texts
    .map((words) => words.trim())
    .filter(Boolean)
    .join('\n\n');
  if (!/[\p{L}\p{N}]/u.test(text)) throw nothingToRead(moment, sources);
  // Notes are the user's own words; everything else was written by somebody.
  const isOwn = moment.type === MomentType.NOTE || moment.type === MomentType.REFLECTION;
  return { text, kind: isOwn ? 'note' : 'document' };
}

function nothingToRead({ type }: Moment, sources: readonly Source[]): ServiceError {
  if (type === MomentType.LINK)
    return new ServiceError(
      'invalid',
      'MOMENT_LINK_WITHOUT_TEXT',
      'Pages behind links are not read. Save the link with the text that matters to you.',
    );
  if (sources.some((source) => source.type === SourceType.IMAGE))
    return new ServiceError('invalid', 'MOMENT_IMAGE_UNREADABLE', 'Words in pictures can not be read yet.');
  if (sources.some(({ asset }) => isPdf(asset)))
    return new ServiceError(
      'invalid',
      'MOMENT_PDF_WITHOUT_TEXT',
      'There is no text in this PDF. Scanned pages are pictures, which can not be read yet.',
    );
  return new ServiceError(
    'invalid',
    'MOMENT_WITHOUT_TEXT',
    'There is no text in it that can be read. Text, Markdown and PDF files can.',
  );
}

function isPdf(asset: Asset | undefined): asset is Asset {
  return asset?.mimeType.toLowerCase().startsWith('application/pdf') ?? false;
}

/** Empty for a file that is damaged, locked, or made of pictures. */
async function textOfPdf(file: string): Promise<string> {
  try {
    const pdf = await getDocumentProxy(new Uint8Array(await fs.readFile(file)), { verbosity: 0 });
    const { text } = await extractText(pdf);
    await pdf.cleanup();
    return text.map(joinLines).join('\n\n');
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
