/*
 * Puts the organiser's console together and carries out what is done to its sessions. An action
 * asks first where it must, then goes through `change`, which remembers the place of the row and
 * hands the request to `run` under a key. That key comes back as `busy`, and once it is cleared an
 * effect returns to the place. Attaching minutes takes two steps, with the session kept in
 * `receiver` while a moment is being chosen.
 */
import { Plus } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { endLiveQuestion } from '../../../core/conference/endLiveQuestion';
import { api } from '../../../core/http/api';
import { routes } from '../../../core/routes';
import { Button } from '../../../core/ui/Button';
import { EmptyState } from '../../../core/ui/EmptyState';
import { useToast } from '../../../core/ui/toast';
import { useConfirm } from '../../../core/ui/useConfirm';
import { useNow } from '../../../core/ui/useNow';
import { useConferenceLink } from '../conferenceLinks';
import { conferenceTimeZone } from './conferenceForm';
import { ConsoleHead } from './ConsoleHead';
import { CurrentSessionsCard } from './CurrentSessionsCard';
import { ManagedSchedule } from './ManagedSchedule';
import { MomentPickerDialog } from './MomentPickerDialog';
import { OwnConferences } from './OwnConferenceLinks';
import { publicationQuestion } from './publicationQuestion';
import { keepPlace } from './sessionRows';
import type { ManagedConference, Operations } from './useManagedConference';

interface OrganiserConsoleProps extends ManagedConference {
  operations: Operations;
  onReload: () => Promise<void>;
}

export function OrganiserConsole({
  conference,
  sessions,
  others,
  operations,
  onReload,
}: OrganiserConsoleProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const navigate = useNavigate();
  const link = useConferenceLink();
  // Talks begin and end while the page is open.
  const now = useNow(1);
  const [confirm, confirmDialog] = useConfirm();
  /** The session for which a moment is being chosen. */
  const [receiver, setReceiver] = useState<ConferenceSessionRecord>();
  const { conference_id: conferenceId, slug } = conference;
  const { busy, run } = operations;

  // The router state that `link` gives has to go along, as navigating to the address alone would
  // lose it.
  function edit(session: number | 'new') {
    const { to, state } = link(routes.conferenceSessionEdit(slug, session));
    void navigate(to, { state });
  }

  // How to get back to the row that was worked on. It is a ref because setting it must not draw
  // the page again.
  const comeBack = useRef<() => void>(undefined);
  // Does nothing while an operation runs, and calls what was stored once `busy` is cleared.
  // Emptying the ref afterwards keeps a later operation that isn't about a session, such as one
  // from the head, from jumping back to an old row.
  useEffect(() => {
    if (busy) return;
    comeBack.current?.();
    comeBack.current = undefined;
  }, [busy]);

  // The way for every request about sessions made here. The place is taken before `run` starts,
  // while the row still stands where it was clicked. The result tells the caller whether a toast
  // is due.
  function change(session: ConferenceSessionRecord, key: string, work: () => Promise<unknown>) {
    comeBack.current = keepPlace(session.session_id);
    return run(`${session.session_id}:${key}`, work);
  }

  const actions = {
    edit: ({ session_id: id }: ConferenceSessionRecord) => edit(id),
    async togglePublished(session: ConferenceSessionRecord) {
      // `published` is the state before the request, so true leads to the toast for "unpublished".
      // The `etag` goes with the request to say which version of the session the change was meant
      // for.
      const { session_id: id, published, etag } = session;
      // Only a live session needs a yes; any other is published or withdrawn at once.
      if (session.live && !(await confirm(publicationQuestion(session)))) return;
      const isDone = await change(session, 'publish', () =>
        api.publishConferenceSession(conferenceId, id, !published, etag),
      );
      if (isDone) showToast(t(`conference.manage.${published ? 'unpublished' : 'published'}`));
    },
    async remove(session: ConferenceSessionRecord) {
      const { session_id: id, title, etag } = session;
      // Deleting asks every time, live or not, and names the session in the question.
      const isMeant = await confirm({
        title: t('conference.manage.deleteConfirm'),
        description: title,
        confirmLabel: t('common.delete'),
        danger: true,
      });
      if (isMeant) await change(session, 'remove', () => api.deleteConferenceSession(conferenceId, id, etag));
    },
    attach: setReceiver,
    async detach(session: ConferenceSessionRecord) {
      const { session_id: id, live, title } = session;
      if (live && !(await confirm(endLiveQuestion(title, t('conference.manage.detach'))))) return;
      // Runs under the key `attach`, because the row has one button for both directions and looks
      // for that key.
      const isDone = await change(session, 'attach', () => api.detachSessionMoment(conferenceId, id));
      if (isDone) showToast(t('conference.manage.detached'), 'info');
    },
  };

  async function publishAll(drafts: ConferenceSessionRecord[]) {
    // All requests go out together under one key, made from the first draft, so the list must not
    // be empty. `Promise.all` gives up at the first failure but doesn't call the others back, so
    // some of the drafts can be published even when no toast appears.
    const isDone = await change(drafts[0]!, 'publishAll', () =>
      Promise.all(
        drafts.map(({ session_id: id, etag }) => api.publishConferenceSession(conferenceId, id, true, etag)),
      ),
    );
    if (isDone) showToast(t('conference.manage.published'));
  }

  async function attach(session: ConferenceSessionRecord, momentId: number, record: string) {
    const isMeant = await confirm({
      title: t('conference.manage.attachConfirm', { record }),
      description: t('conference.manage.attachConfirmHint', { session: session.title }),
      confirmLabel: t('conference.manage.attach'),
    });
    // After a no, `receiver` is still set and the picker stays open for another choice.
    if (!isMeant) return;
    // Closes the picker before the request starts. The session came in as an argument, so it is
    // still at hand below.
    setReceiver(undefined);
    // Filled in by the work itself, since `run` is only asked whether it succeeded. It decides
    // whether the toast speaks of a live record or of attached minutes.
    let isLive = false;
    const isDone = await change(session, 'attach', async () => {
      isLive = (await api.attachSessionMoment(conferenceId, session.session_id, momentId)).live;
    });
    if (isDone) showToast(t(isLive ? 'conference.record.publicLive' : 'conference.manage.attached'));
  }

  // One element, placed above and below the list; without sessions only the upper one is shown.
  const addSession = (
    <Button
      type="button"
      variant="secondary"
      className="pv-console__add"
      disabled={busy !== undefined}
      onClick={() => edit('new')}
    >
      <Plus size={16} aria-hidden="true" />
      {t('conference.manage.addSession')}
    </Button>
  );
  // The questions appear only because `confirmDialog` is rendered here. The conference counts as
  // live when one session is both live and published, so a live draft doesn't count. `receiver!`
  // holds in the picker, which is open only while a receiver is set.
  return (
    <>
      {confirmDialog}
      <ConsoleHead
        conference={conference}
        isLive={sessions.some(({ live, published }) => live && published)}
        operations={operations}
        onReload={onReload}
      />
      <OwnConferences conferences={others} />
      <CurrentSessionsCard conference={conference} sessions={sessions} now={now} />
      <section className="pv-console__schedule">
        <header className="pv-console__schedule-head">
          <h2 className="pv-h2">{t('conference.manage.sessions')}</h2>
          <p className="pv-console__zone">
            {t('conference.localTimeZone', { zone: conferenceTimeZone(conference) })}
          </p>
          {addSession}
        </header>
        {sessions.length > 0 ? (
          <>
            <ManagedSchedule
              conference={conference}
              sessions={sessions}
              now={now}
              busy={busy}
              actions={actions}
              onPublishAll={publishAll}
            />
            {/* Whoever plans a long day comes back to its end. */}
            {addSession}
          </>
        ) : (
          <EmptyState
            title={t('conference.manage.noSessions')}
            hint={t('conference.manage.noSessionsHint')}
          />
        )}
      </section>
      <MomentPickerDialog
        open={receiver !== undefined}
        onClose={() => setReceiver(undefined)}
        onSelect={(momentId, title) => void attach(receiver!, momentId, title)}
      />
    </>
  );
}
