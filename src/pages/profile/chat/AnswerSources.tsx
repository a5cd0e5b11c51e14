/*
 * Lists the references of an answer behind a fold that names their count. They are gathered into
 * cards, one per group, and each card shows its origin above its numbered quotes. A group with a
 * moment links both; one without shows the same as plain text.
 */
import { ArrowUpRight, ChevronDown } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ChatAnswerReference } from '../../../api/records/chat';
import { routes } from '../../../core/routes';
import { groupSources, sourceAddress, type SourceGroup } from './quotedSources';
import './answerSources.css';

export function AnswerSources({ references }: { references: readonly ChatAnswerReference[] }) {
  const { t } = useTranslation();
  const n = references.length;
  return (
    <details
      className="pv-sources"
      onToggle={({ currentTarget }) => {
        // The event also comes when the fold closes; only opening scrolls, and no further than it
        // takes to bring the list into view.
        if (currentTarget.open) currentTarget.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
      }}
    >
      <summary className="pv-sources__toggle">
        {t('chat.references', { n, count: n })}
        <ChevronDown size={15} aria-hidden="true" />
      </summary>
      <ul className="pv-sources__list">
        {groupSources(references).map((group) => (
          <li key={group.quotes[0]!.number}>
            <Source {...group} />
          </li>
        ))}
      </ul>
    </details>
  );
}

/**
 * A quote without text is left out, so the numbers may skip and the origin can stand alone.
 */
function Source({ momentId, origin, quotes }: SourceGroup) {
  return (
    <div className="pv-sources__card">
      {momentId ? (
        <Link to={routes.moment(momentId)} className="pv-sources__origin">
          {origin}
          <ArrowUpRight size={15} aria-hidden="true" />
        </Link>
      ) : (
        <strong className="pv-sources__origin">{origin}</strong>
      )}
      {quotes
        .filter(({ quote }) => quote)
        .map(({ number, quote }) => {
          const content = (
            <>
              <span className="pv-source-mark">{number}</span>
              {quote}
            </>
          );
          // The origin leads to the moment, a quote to the address made from its words.
          return momentId ? (
            <Link key={number} to={sourceAddress(momentId, quote)} className="pv-sources__quote">
              {content}
            </Link>
          ) : (
            <span key={number} className="pv-sources__quote">
              {content}
            </span>
          );
        })}
    </div>
  );
}
