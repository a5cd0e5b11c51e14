/*
 * Shows the chosen session with its details and a link to its page, or a hint when there is none.
 * For a session of the kind done it also mounts Excerpt, which fetches the session and shows what
 * summaryExcerpt draws from its summary document. Loading, failure and retry stay inside Excerpt,
 * so the rest of the pane is readable meanwhile.
 */
import { ArrowRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { sessionStatusKind } from '../../../core/conference/schedule';
import { api } from '../../../core/http/api';
import { routes } from '../../../core/routes';
import { InlineRetry } from '../../../core/ui/ErrorBanner';
import { Skeleton } from '../../../core/ui/Skeleton';
import { useLoad } from '../../../core/ui/useLoad';
import { summaryExcerpt } from '../../../minutes/summary/summaryExcerpt';
import { useConferenceLink } from '../conferenceLinks';
import { SessionPlace, SessionSpeakers, SessionStatusChip, SessionTimeRange } from '../SessionMeta';

interface SessionPreviewPaneProps {
  slug: string;
  /**
   * Undefined while nothing is chosen; the pane itself stays and only its content changes.
   */
  session?: ConferenceSessionRecord;
  timeZone: string;
}

export function SessionPreviewPane({ slug, session, timeZone }: SessionPreviewPaneProps) {
  const { t } = useTranslation();
  const link = useConferenceLink();
  return (
    <aside className="pv-card pv-session-card pv-session-preview" aria-live="polite">
      {session ? (
        <>
          <p className="pv-session-card__when">
            <SessionTimeRange session={session} timeZone={timeZone} />
            <SessionStatusChip session={session} />
          </p>
          <h3 className="pv-session-card__title">{session.title}</h3>
          <SessionSpeakers session={session} />
          <SessionPlace session={session} />
          {session.description && <p className="pv-session-card__description">{session.description}</p>}
          {sessionStatusKind(session) === 'done' && <Excerpt slug={slug} sessionId={session.session_id} />}
          <Link
            {...link(routes.conferenceSession(slug, session.session_id))}
            className={`pv-button pv-button--${session.live ? 'danger' : 'primary'}`}
          >
            <span className="pv-button__content">
              {t(session.live ? 'conference.watchLive' : 'conference.preview.openFull')}
              <ArrowRight size={16} aria-hidden="true" />
            </span>
          </Link>
        </>
      ) : (
        <p className="pv-muted">{t('conference.preview.empty')}</p>
      )}
    </aside>
  );
}

/**
 * Makes its own request, because the summary is read from the single session's response. As it is
 * mounted for done sessions only, the others cause no request here.
 */
function Excerpt({ slug, sessionId }: { slug: string; sessionId: number }) {
  const { t } = useTranslation();
  // The key has to name both inputs of the request. Going from one done session to another keeps
  // this component mounted, and only the key, say from "summit 12" to "summit 13", tells useLoad
  // that other data is wanted.
  const { value, loading, error, reload } = useLoad(`${slug} ${sessionId}`, () =>
    api.getConferenceSession(slug, sessionId),
  );
  if (loading) return <Skeleton className="pv-session-preview__loading" />;
  if (error) return <InlineRetry message={t('conference.preview.failed')} onRetry={reload} />;
  const { topics, text } = summaryExcerpt(value?.summary_document);
  // With neither topics nor text the whole section is left out, so no heading stands over nothing.
  if (topics.length === 0 && !text) return null;
  return (
    <section className="pv-session-excerpt" aria-label={t('conference.preview.excerpt')}>
      <p className="pv-kicker">{t('conference.preview.excerpt')}</p>
      {topics.map(({ title, summary }) => (
        <p key={title + summary} className="pv-session-excerpt__topic">
          {title && <strong>{title}</strong>} {summary}
        </p>
      ))}
      {text && <p>{text}</p>}
    </section>
  );
}
