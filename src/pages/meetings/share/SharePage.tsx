// What anybody who has the link sees of a moment: its minutes and its words, for as long as it is shared.
import { Activity, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useParams } from 'react-router';
import type { ShareViewRecord } from '../../../api/records/share';
import { api } from '../../../core/http/api';
import { formatFullDateTime } from '../../../core/time/format';
import { BrandWordmark } from '../../../core/ui/BrandMark';
import { EmptyState } from '../../../core/ui/EmptyState';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Spinner } from '../../../core/ui/Spinner';
import { useLoad } from '../../../core/ui/useLoad';
import { usePageTitle } from '../../../core/ui/usePageTitle';
import { MinutesTabs, type MinutesTab } from '../../../minutes/MinutesTabs';
import { FinalSummary } from '../../../minutes/summary/FinalSummary';
import { SourceJumpProvider } from '../../../minutes/transcript/SourceLink';
import { TranscriptCard } from '../../../minutes/transcript/TranscriptCard';
import { useSourceJump } from '../../../minutes/transcript/useSourceJump';
import './sharePage.css';

/**
 * Loads the share that the token in the address stands for and hands it to SharedMoment. Spinner
 * and result are separate returns, so the header with the brand comes only after loading has
 * ended.
 */
export function SharePage() {
  const { t } = useTranslation();
  // The default makes the token a string for the type, as the load key, the request and the key
  // below all take it.
  const { token = '' } = useParams();
  const { value: share, loading, error } = useLoad(token, () => api.getShare(token));

  if (loading)
    return (
      <div className="pv-page pv-shared-loading">
        <Spinner size={32} />
      </div>
    );
  // A share wins over an error: the banner comes only where no share is there, and without a
  // message of its own it says that nothing was found. The key gives another token a new
  // SharedMoment, which starts on the summary tab again.
  return (
    <div className="pv-page pv-shared">
      <header className="pv-container-wide pv-shared__header">
        <BrandWordmark className="pv-shared__brand" />
        <span className="pv-kicker">{t('share.sharedMoment')}</span>
      </header>
      <main className="pv-container-wide pv-shared__main">
        {share ? (
          <SharedMoment key={token} share={share} />
        ) : (
          <>
            <h1 className="pv-sr-only">{t('share.sharedMoment')}</h1>
            <ErrorBanner message={error || t('share.notFound')} />
          </>
        )}
      </main>
    </div>
  );
}

function SharedMoment({ share }: { share: ShareViewRecord }) {
  const { t } = useTranslation();
  const { moment, summary_document, expires_at } = share;
  const [tab, setTab] = useState<MinutesTab>('summary');
  // Sources whose text is missing or blank are left out: of "Hello", "  " and null, one remains.
  // The memo keeps the same array while only the tab changes.
  const sources = useMemo(() => moment.sources.filter(({ text }) => text?.trim()), [moment]);
  const hasWords = sources.length > 0;
  // The words may be in the hidden tab when somebody follows a source, so the jump first has to
  // bring the transcript forward. Without words there is nothing to jump to.
  const jump = useSourceJump({ enabled: hasWords, reveal: () => setTab('transcript') });

  // Its name may have gone with words that were taken out.
  const title = moment.title || t('share.sharedMoment');
  usePageTitle(title);

  // The || binds before the ?, so either a summary that isn't blank or one section is enough. A
  // blank summary with two sections gives 2 and shows FinalSummary; no summary and no sections
  // give 0 or undefined and show the empty state.
  const summary =
    moment.summary?.trim() || summary_document?.sections.length ? (
      <FinalSummary document={summary_document} summary={moment.summary} momentTitle={moment.title} />
    ) : (
      <EmptyState title={t('share.noSummary')} />
    );
  // Without words there are no tabs, and the summary stays the visible part.
  return (
    <>
      <div className="pv-card pv-shared__about">
        <p className="pv-shared__facts">
          {moment.occurred_at && (
            <time dateTime={moment.occurred_at}>{formatFullDateTime(new Date(moment.occurred_at))}</time>
          )}
          <span className="pv-chip">{t(`moment.type.${moment.type}`)}</span>
          <span>{t('share.fromLink')}</span>
        </p>
        <h1 className="pv-h1">{title}</h1>
        {expires_at && (
          <p className="pv-shared__end">
            {t('share.expiresAt', { time: formatFullDateTime(new Date(expires_at)) })}
          </p>
        )}
      </div>
      {hasWords && <MinutesTabs value={tab} onChange={setTab} />}
      {/* Both stay on the page: whoever comes back from the words finds the minutes as they were. */}
      <SourceJumpProvider jump={jump}>
        <Activity mode={tab === 'summary' ? 'visible' : 'hidden'}>{summary}</Activity>
        <Activity mode={tab === 'transcript' ? 'visible' : 'hidden'}>
          <TranscriptCard sources={sources} />
        </Activity>
      </SourceJumpProvider>
    </>
  );
}
