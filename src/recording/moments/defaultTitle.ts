import type { MomentDetailRecord } from '../../api/records/moment';
import { i18n } from '../../core/language/i18n';
import { languageCodes } from '../../core/language/languages';

/** The title that a recording gets in any of the languages, such as "Recording · 09:30". */
function isDefaultMomentTitle(title: string): boolean {
  return languageCodes.some((language) => {
    const prefix: unknown = i18n.getResource(language, 'translation', 'recorder.momentTitlePrefix');
    return (
      typeof prefix === 'string' && title.startsWith(prefix) && /^\d\d:\d\d$/.test(title.slice(prefix.length))
    );
  });
}

/** How many places the beginning of a note has that is saved without a title; a longer word ends it earlier, with a "…". */
export const beginningLength = 24;

/** "IMG_2031.jpg", "AUD-20261224-WA0003.opus", "Recording 3.m4a". */
const fileNameOfDevice = /^(?:[^\p{Ll}\p{Lo}]*|\p{L}+[ _-]?)\d[^\p{Ll}\p{Lo}]*\.\w+$/u;

/** Nobody chose the time of a recording (in whichever language), what a device calls its files or the beginning of a note. */
export function isMadeUpTitle(title: string): boolean {
  return (
    /^[\p{L}\p{M} ]+ · \d\d:\d\d$/u.test(title) ||
    fileNameOfDevice.test(title) ||
    title.endsWith('…') ||
    title.length === beginningLength
  );
}

/** Nobody chose "Recording · 09:30": the minutes know better what it was about. Undefined where the moment keeps its title. */
export function betterTitle({
  moment,
  summary_document,
}: Pick<MomentDetailRecord, 'moment' | 'summary_document'>): string | undefined {
  const title = summary_document?.title?.trim();
  return title && title !== moment.title && isDefaultMomentTitle(moment.title) ? title : undefined;
}
