import { i18n } from '../../core/language/i18n';
import { languageCodes } from '../../core/language/languages';

/** The title that a recording gets in any of the languages, such as "Recording · 09:30": nobody chose it. */
export function isDefaultMomentTitle(title: string): boolean {
  return languageCodes.some((language) => {
    const prefix: unknown = i18n.getResource(language, 'translation', 'recorder.momentTitlePrefix');
    return (
      typeof prefix === 'string' && title.startsWith(prefix) && /^\d\d:\d\d$/.test(title.slice(prefix.length))
    );
  });
}
