// "/privacy" and "/terms": one of the two legal documents, in the language of the interface.
import { ArrowLeft, Mail } from 'lucide-react';
import { startTransition, use, useDeferredValue, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { LangSelect } from '../../core/language/LangSelect';
import { currentLanguage } from '../../core/language/i18n';
import { languages } from '../../core/language/languages';
import { routes } from '../../core/routes';
import { BrandWordmark } from '../../core/ui/BrandMark';
import { InlineRetry } from '../../core/ui/ErrorBanner';
import { useMediaQuery } from '../../core/ui/useMediaQuery';
import { forgetLegalDocuments, legalDocumentsFor } from './legal/documents';
import type { LegalKind } from './legal/legalDocument';
import { LegalDocumentView } from './legal/LegalDocumentView';
import { legalContactEmail } from './legalMeta';
import './legalPage.css';

/**
 * The translated title is also the key of the document view below, so the two titles must differ
 * for a switch between the documents to start at the top.
 */
const titleKeys = { privacy: 'legal.privacyTitle', terms: 'legal.termsTitle' } as const;
const kinds: readonly LegalKind[] = ['privacy', 'terms'];

/** The year in which the documents were published, not the reader's. */
const copyrightYear = 2026;

/**
 * Everything drawn here hangs on the deferred language, not on the current one. Right after a
 * switch the first render still has the old value, so locale, texts and documents agree; the
 * render with the new value goes on in the background and may wait there.
 */
export function LegalPage({ kind }: { kind: LegalKind }) {
  const { i18n } = useTranslation();
  // After a switch, the page keeps its old language as a whole until the document has arrived in the new one.
  const language = useDeferredValue(currentLanguage());
  const { locale } = languages[language];
  // Bound to the deferred language: the t that useTranslation returns would follow the switch at
  // once and mix new labels with the old document.
  const t = i18n.getFixedT(language);
  // While the promise is pending, use suspends this component. It must get the same promise for a
  // language on each render, or it would wait anew every time. A result without documents leads to
  // the retry below.
  const documents = use(legalDocumentsFor(language));
  const authed = useAuthStore((store) => store.authed);
  // The count itself is never read; a new value only makes the page render again.
  const [, countRetries] = useState(0);
  const tabsFitHeader = useMediaQuery('(min-width: 880px)');

  // Forgetting comes first, because the render that follows asks legalDocumentsFor again. As a
  // transition, it leaves the retry button on the page while the new attempt is pending, instead
  // of a fallback.
  function retry() {
    forgetLegalDocuments(language);
    startTransition(() => countRetries((count) => count + 1));
  }

  // Made once and put in one of two places: in the header from 880 pixels on, under it when
  // narrower.
  const tabs = (
    <nav className="pv-legal-tabs" aria-label={t('legal.navLabel')}>
      {kinds.map((target) => (
        <Link key={target} to={routes[target]} aria-current={target === kind ? 'page' : undefined}>
          {t(titleKeys[target])}
        </Link>
      ))}
    </nav>
  );

  return (
    <div className="pv-page pv-legal" lang={locale}>
      <header className="pv-header">
        <div className="pv-container-wide pv-legal-header">
          <Link
            to={routes.info}
            className="pv-icon-action"
            aria-label={t('legal.backToInfo')}
            title={t('legal.backToInfo')}
          >
            <ArrowLeft size={18} aria-hidden="true" />
          </Link>
          <Link to={routes.info} className="pv-legal-brand">
            <img src="/products/parlevo.png" alt="" width={32} height={32} />
            <BrandWordmark />
          </Link>
          {tabsFitHeader && tabs}
          <LangSelect />
          <Link to={authed ? routes.home : routes.login} className="pv-button pv-button--primary">
            {t(authed ? 'legal.openApp' : 'legal.login')}
          </Link>
        </div>
      </header>
      {!tabsFitHeader && <div className="pv-container-wide">{tabs}</div>}

      {documents ? (
        <LegalDocumentView
          // Another document, or the same in another language, is read from its beginning.
          key={t(titleKeys[kind])}
          title={t(titleKeys[kind])}
          document={documents[kind]}
          noContactEmail={documents.noContactEmail}
          locale={locale}
          t={t}
        />
      ) : (
        <main className="pv-container-wide pv-legal-failure">
          <InlineRetry onRetry={retry} />
        </main>
      )}

      <footer className="pv-container-wide pv-legal-footer">
        <p>{t('legal.copyright', { year: copyrightYear })}</p>
        {kinds.map((target) => (
          <Link key={target} to={routes[target]}>
            {t(titleKeys[target])}
          </Link>
        ))}
        {legalContactEmail && (
          <a href={`mailto:${legalContactEmail}`}>
            <Mail size={14} aria-hidden="true" />
            {t('legal.contactUs')}
          </a>
        )}
      </footer>
    </div>
  );
}
