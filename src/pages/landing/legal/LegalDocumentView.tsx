import type { TFunction } from 'i18next';
import { useEffect } from 'react';
import { usePageTitle } from '../../../core/ui/usePageTitle';
import { formatLegalDate, legalContactEmail } from '../legalMeta';
import type { LegalDocument } from './legalDocument';
import { LegalBlocks } from './LegalBlocks';

interface LegalDocumentViewProps {
  title: string;
  document: LegalDocument;
  noContactEmail: string;
  locale: string;
  t: TFunction;
}

export function LegalDocumentView({ title, document, noContactEmail, locale, t }: LegalDocumentViewProps) {
  usePageTitle(title);
  useEffect(() => {
    window.scrollTo({ top: 0, behavior: 'instant' });
    // The browser looked for the address's section before it was there.
    const section = window.document.getElementById(window.location.hash.slice(1));
    section?.scrollIntoView({ behavior: 'instant' });
  }, []);

  return (
    <main className="pv-container-wide">
      <div className="pv-legal-intro">
        <p className="pv-kicker">{document.eyebrow}</p>
        <h1 className="pv-display pv-serif">{title}</h1>
        <p className="pv-legal-lead">{document.summary}</p>
        <dl className="pv-legal-facts">
          <div>
            <dt>{t('legal.effectiveDate')}</dt>
            <dd>{formatLegalDate(locale)}</dd>
          </div>
          <div>
            <dt>{t('legal.operator')}</dt>
            <dd>{t('legal.operatorName')}</dd>
          </div>
          <div>
            <dt>{t('legal.contactEmail')}</dt>
            <dd className={legalContactEmail ? undefined : 'is-missing'}>
              {legalContactEmail ?? noContactEmail}
            </dd>
          </div>
        </dl>
      </div>
      <div className="pv-legal-body">
        <nav className="pv-legal-contents" aria-label={t('legal.toc')}>
          <p className="pv-kicker">{t('legal.toc')}</p>
          <ol>
            {document.sections.map((section) => (
              <li key={section.id}>
                <a href={`#${section.id}`}>{section.title}</a>
              </li>
            ))}
          </ol>
        </nav>
        <article className="pv-legal-article">
          <p className="pv-legal-notice">{t('legal.notice')}</p>
          {document.sections.map((section) => (
            <section key={section.id} id={section.id}>
              <h2>{section.title}</h2>
              <LegalBlocks blocks={section.content} noContactEmail={noContactEmail} />
            </section>
          ))}
        </article>
      </div>
    </main>
  );
}
