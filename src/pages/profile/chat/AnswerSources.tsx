import { ArrowUpRight, ChevronDown } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ChatAnswerReference } from '../../../api/records/chat';
import { routes } from '../../../core/routes';
import { groupSources, type SourceGroup } from './quotedSources';

export function AnswerSources({ references }: { references: readonly ChatAnswerReference[] }) {
  const { t } = useTranslation();
  const n = references.length;
  return (
    <details
      className="pv-sources"
      onToggle={({ currentTarget }) => {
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

function Source({ momentId, origin, quotes }: SourceGroup) {
  const content = (
    <>
      <strong className="pv-sources__origin">
        {origin}
        {momentId && <ArrowUpRight size={15} aria-hidden="true" />}
      </strong>
      {quotes
        .filter(({ quote }) => quote)
        .map(({ number, quote }) => (
          <span key={number} className="pv-sources__quote">
            <span className="pv-source-mark">{number}</span>
            {quote}
          </span>
        ))}
    </>
  );
  if (!momentId) return <div className="pv-sources__card">{content}</div>;
  return (
    <Link to={routes.moment(momentId)} className="pv-sources__card">
      {content}
    </Link>
  );
}
