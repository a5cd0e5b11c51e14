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

/** Nobody chose "Recording · 09:30": the minutes know better what it was about. Undefined where the moment keeps its title. */
export function betterTitle({
  moment,
  summary_document,
}: Pick<MomentDetailRecord, 'moment' | 'summary_document'>): string | undefined {
  const title = summary_document?.title?.trim();
  return title && title !== moment.title && isDefaultMomentTitle(moment.title) ? title : undefined;
}
