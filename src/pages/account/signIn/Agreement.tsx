import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { isBrowserBuild } from '../../../core/config/accessors';
import { routes } from '../../../core/routes';

/** The line by which signing in accepts the terms; its tags name the documents. */
export function Agreement() {
  const { t } = useTranslation();
  // Every third piece from the second on is a tag's name, followed by its text.
  const pieces = t('login.agreement').split(/<(terms|privacy)>(.*?)<\/\1>/);
  return (
    <p className="pv-login__agreement">
      {pieces.map((piece, index) => {
        if (index % 3 === 0) return piece;
        if (index % 3 === 1) return null;
        const document = pieces[index - 1] as 'terms' | 'privacy';
        return (
          // In a browser in a tab of its own, so that what is typed here stays.
          <Link key={document} to={routes[document]} target={isBrowserBuild() ? '_blank' : undefined}>
            {piece}
          </Link>
        );
      })}
    </p>
  );
}
