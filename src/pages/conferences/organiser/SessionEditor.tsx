/*
 * Runs the editor of one session, from the typed form to the saved record. `useSessionEditing`
 * holds the form, the current record and the requests, while the functions here check the input,
 * ask questions, show toasts and lead back to the console. Without a `session` nothing has been
 * saved yet, and the badges and the buttons for publishing and deleting are left out.
 */
import { ArrowLeft } from 'lucide-react';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { dropDraft } from '../../../core/unsaved/drafts';
import { Button } from '../../../core/ui/Button';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { useToast } from '../../../core/ui/toast';
import { useConfirm } from '../../../core/ui/useConfirm';
import { useNow } from '../../../core/ui/useNow';
import { hasHalfTypedTime } from '../../../core/unsaved/UnsavedField';
import { EditsRestored } from './EditsRestored';
import type { OpenedSession } from './openSession';
import './organiser.css';
import { publicationQuestion } from './publicationQuestion';
import { SessionBadges } from './SessionBadges';
import { SessionDetailsCard } from './SessionDetailsCard';
import { fromSessionForm } from './sessionForm';
import { SessionSpeakersCard } from './SessionSpeakersCard';
import { useConsoleReturn } from './useConsoleReturn';
import { useSessionEditing } from './useSessionEditing';

interface SessionEditorProps {
  slug: string;
  opened: OpenedSession;
}

export function SessionEditor({ slug, opened }: SessionEditorProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const [confirm, confirmDialog] = useConfirm();
  const { goBack } = useConsoleReturn(slug);
  // `actions` gathers what is left: `save`, `togglePublished`, `remove` and `rejoin`. The
  // functions below carry the same names and wrap these with questions and toasts, so a call
  // without `actions.` skips no question.
  const { session, fields, busy, problem, ...actions } = useSessionEditing(opened);
  const now = useNow(1);
  // Used to find fields, and also to tell whether the editor is still there: React sets it to null
  // on unmounting, which is tested after waiting for a request.
  const page = useRef<HTMLDivElement>(null);

  async function save() {
    // Gives nothing when the title or the time is missing, and then no request is sent.
    const input = fromSessionForm(fields.form, opened.timeZone, session);
    if (!input) {
      showToast(t('conference.manage.titleAndTimeRequired'), 'error');
      // Takes the first invalid input in page order: with a title but no start, the focus lands on
      // the start.
      page.current?.querySelector<HTMLInputElement>('input:invalid')?.focus();
      return;
    }
    // A browser reports a date typed only in part as an empty value, so in the form a half-typed
    // end looks like no end at all. It has to be looked for on the page, before the request, or
    // the session would be saved without it.
    if (hasHalfTypedTime(page.current!)) return;
    const saved = await actions.save(input);
    // It may have been left meanwhile.
    if (!saved || !page.current) return;
    showToast(t('common.saved'));
    // A new session has its id only from the answer. The console needs it to bring the row into
    // view.
    goBack(saved.session_id);
  }

  async function togglePublished(session: ConferenceSessionRecord) {
    if (session.live && !(await confirm(publicationQuestion(session)))) return;
    // Unlike saving, this stays in the editor. The answer holds the state after the change, so
    // `published` being true means that it was just published.
    const changed = await actions.togglePublished(session);
    if (changed) showToast(t(`conference.manage.${changed.published ? 'published' : 'unpublished'}`));
  }

  async function remove() {
    const isMeant = await confirm({
      title: t('conference.manage.deleteConfirm'),
      description: session?.title,
      confirmLabel: t('common.delete'),
      danger: true,
    });
    // The order counts: first the yes, then the request, then the look at the page, so that an
    // editor left meanwhile doesn't navigate a second time. No id is passed on, as the row is
    // gone.
    if (isMeant && session && (await actions.remove(session)) && page.current) goBack();
  }

  async function rejoin(stale: ConferenceSessionRecord) {
    await actions.rejoin(stale);
    // Waits a frame, so that React has drawn what `rejoin` changed before it is looked for. If
    // nothing is marked as saved elsewhere, the page doesn't move.
    requestAnimationFrame(() =>
      page.current?.querySelector('.pv-saved-elsewhere')?.scrollIntoView({ block: 'center' }),
    );
  }

  function cancel() {
    // Goes before leaving, and without a question. A session never saved has no id, so `goBack`
    // then gets none.
    dropDraft(opened.draftSubject);
    goBack(session?.session_id);
  }

  // A conflict has a banner of its own, whose button joins the typed form with the stored record
  // through `rejoin`; other problems only show their message. During a request both cards and the
  // buttons at the bottom are locked, but the way back at the top stays open, which is why `save`
  // and `remove` look at `page.current` afterwards.
  return (
    <div ref={page} className="pv-console">
      {confirmDialog}
      <header className="pv-console__head">
        {/* Unlike "Cancel", it leaves what was typed for the next time. */}
        <button
          type="button"
          className="pv-text-action pv-console__up"
          onClick={() => goBack(session?.session_id)}
        >
          <ArrowLeft size={14} aria-hidden="true" /> {t('conference.manage.sessions')}
        </button>
        <h1 className="pv-h1">{t(`conference.manage.${session ? 'editSession' : 'addSession'}`)}</h1>
        {session && <SessionBadges session={session} now={now} />}
      </header>
      {opened.draft && <EditsRestored fields={fields} />}
      {/* What is typed while a save is on its way would not be part of it. */}
      <SessionDetailsCard
        fields={fields}
        timeZone={opened.timeZone}
        known={opened.known}
        others={opened.others}
        isNew={!session}
        inert={busy !== undefined}
      />
      <SessionSpeakersCard fields={fields} known={opened.known.speakers} inert={busy !== undefined} />

      {problem === 'conflict' && session && (
        <ErrorBanner
          message={t('conference.manage.conflict')}
          retryLabel={t('conference.manage.conflictReload')}
          onRetry={() => void rejoin(session)}
        />
      )}
      {problem && problem !== 'conflict' && <ErrorBanner message={problem.message} />}
      <div className="pv-session-actions">
        <Button
          type="button"
          loading={busy === 'save'}
          disabled={busy !== undefined}
          onClick={() => void save()}
        >
          {t('common.save')}
        </Button>
        <Button type="button" variant="ghost" disabled={busy !== undefined} onClick={cancel}>
          {t('common.cancel')}
        </Button>
        {session && (
          <>
            <Button
              type="button"
              variant="secondary"
              loading={busy === 'publish'}
              disabled={busy !== undefined}
              onClick={() => void togglePublished(session)}
            >
              {t(`conference.manage.${session.published ? 'unpublish' : 'publish'}`)}
            </Button>
            <Button
              type="button"
              variant="danger"
              className="pv-session-actions__delete"
              loading={busy === 'delete'}
              disabled={busy !== undefined}
              onClick={() => void remove()}
            >
              {t('common.delete')}
            </Button>
          </>
        )}
      </div>
    </div>
  );
}
