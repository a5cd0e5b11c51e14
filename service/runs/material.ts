// What a run has to read in a moment without sound: the words that its sources bring along.
import { MomentType, SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { Failure } from '../core/errors';
import type { ObjectStore } from '../core/objects';
import type { Asset } from '../moments/assets';
import type { Moment, Moments, Source } from '../moments/moment';
import type { Written } from '../reading/thread';

/** The user wrote them himself, also what stands beside an image; everything else was written by somebody. */
const ownWords: MomentType[] = [MomentType.NOTE, MomentType.REFLECTION, MomentType.IMAGE];

/** What was written; of a PDF only where it lies. */
export function writtenIn(
  moment: Moment,
  { moments, objects }: { moments: Moments; objects: ObjectStore },
): Written {
  const texts = moments
    .sourcesOf(moment.id)
    .map((source) =>
      isPdf(source.asset) ? { pdf: objects.fileOf(source.asset.objectKey) } : moments.wordsOf(source),
    );
  return { in: 'sources', texts, kind: ownWords.includes(moment.type) ? 'note' : 'document' };
}

/** What the user reads about a moment in which nothing can be read. */
export function nothingToRead({ type }: Moment, sources: readonly Source[]): Failure {
  if (type === MomentType.LINK)
    return new Failure(
      'invalid',
      'MOMENT_LINK_WITHOUT_TEXT',
      'Parlevo doesn’t read the pages behind links. Save what matters to you as text.',
    );
  if (sources.some((source) => source.type === SourceType.IMAGE))
    return new Failure('invalid', 'MOMENT_IMAGE_UNREADABLE', 'Parlevo can’t read text in images yet.');
  if (sources.some(({ asset }) => isPdf(asset)))
    return new Failure(
      'invalid',
      'MOMENT_PDF_WITHOUT_TEXT',
      'This PDF contains no text. Scanned pages are images, which Parlevo can’t read yet.',
    );
  return new Failure(
    'invalid',
    'MOMENT_WITHOUT_TEXT',
    'No readable text was found. Text, Markdown and PDF files are supported.',
  );
}

function isPdf(asset: Asset | undefined): asset is Asset {
  return asset?.mimeType.toLowerCase().startsWith('application/pdf') ?? false;
}
