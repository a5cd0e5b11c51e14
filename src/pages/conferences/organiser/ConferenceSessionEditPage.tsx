/*
 * Opens the editor for the session named in the address. The id is parsed first, and an invalid
 * one leads back to the console without a request. Otherwise openSession decides: 'gone' leads
 * back too, 'notOrganizer' shows a message, and anything else is handed to the editor.
 */
import { useTranslation } from 'react-i18next';
import { Navigate, useParams } from 'react-router';
import { parseSessionIdParam, type SessionIdParam } from '../../../core/conference/editing';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { useLoad } from '../../../core/ui/useLoad';
import { ConferenceShell } from '../ConferenceFrame';
import { ConsoleSkeleton } from './ConsoleSkeleton';
import { openSession } from './openSession';
import { SessionEditor } from './SessionEditor';
import { useConsoleReturn } from './useConsoleReturn';

export function ConferenceSessionEditPage() {
  const { slug = '', sessionId = '' } = useParams();
  const wanted = parseSessionIdParam(sessionId);
  if (wanted.kind === 'invalid') return <ToConsole slug={slug} />;
  // The load below is keyed by the slug alone. This key remounts the opener for another session of
  // the same conference, so it doesn't start from the previous one's value.
  return <SessionOpener key={`${slug}/${sessionId}`} slug={slug} wanted={wanted} />;
}

interface SessionOpenerProps {
  slug: string;
  /**
   * Invalid ids are ruled out by type, so the opener needs no case for them.
   */
  wanted: Exclude<SessionIdParam, { kind: 'invalid' }>;
}

function SessionOpener({ slug, wanted }: SessionOpenerProps) {
  const { t } = useTranslation();
  const { value: opened, loading, error, reload } = useLoad(slug, () => openSession(slug, wanted));
  if (opened === 'gone') return <ToConsole slug={slug} />;
  return (
    <ConferenceShell kicker={t('conference.manage.kicker')}>
      {loading && <ConsoleSkeleton />}
      {error && <ErrorBanner message={error} retryLabel={t('common.retry')} onRetry={reload} />}
      {opened === 'notOrganizer' && <ErrorBanner message={t('conference.manage.notOrganizer')} />}
      {opened && opened !== 'notOrganizer' && <SessionEditor slug={slug} opened={opened} />}
    </ConferenceShell>
  );
}

function ToConsole({ slug }: { slug: string }) {
  const { to, state } = useConsoleReturn(slug).link();
  // Replacing the entry keeps the dead address out of the history, where going back would redirect
  // once more.
  return <Navigate to={to} state={state} replace />;
}
