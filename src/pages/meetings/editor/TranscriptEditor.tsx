// Corrects what was heard, line by line. What is typed here stays until it is saved or cancelled, whatever happens to the
// page, the network or the session.
import { Suspense, use, useEffect, useMemo, useRef, useState, type KeyboardEvent, type Ref } from 'react';
import { useTranslation } from 'react-i18next';
import type { SummaryCapabilitiesRecord } from '../../../api/records/summaryRun';
import type { TranscriptRecord } from '../../../api/records/transcript';
import { dropDraft } from '../../../core/unsaved/drafts';
import { Button } from '../../../core/ui/Button';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { useSuccession } from '../../../core/ui/useSuccession';
import { useMinutesMaking } from '../../../minutes/useMinutesMaking';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { draftSubject, findTranscriptDraft } from './draftStorage';
import './editor.css';
import { EditorGroup } from './EditorGroup';
import type { RowTexts } from './EditorRow';
import { noteLine, returnTo, type ReadingPlace } from './readingPlace';
import type { TranscriptDraft } from './transcriptDraft';
import { useCorrections } from './useCorrections';

interface TranscriptEditorProps {
  momentId: number;
  /** As it was when editing began; the editor follows no later changes of it. */
  transcript: TranscriptRecord;
  capabilities: SummaryCapabilitiesRecord;
  /**
   * Filled by noteLine just before the lines are exchanged, and emptied by returnTo once the other
   * view is there.
   */
  place: ReadingPlace;
  onDone: () => void;
}

export function TranscriptEditor(properties: TranscriptEditorProps) {
  // Looked up once and kept in state, because use needs the same promise at each render; a new one
  // each time would suspend again and again. It is kept above the Suspense boundary, since React
  // throws away the state of a component that suspends before it was first mounted.
  const [draft] = useState(() => findTranscriptDraft(properties.momentId));
  return (
    <Suspense>
      <EditorWithDraft {...properties} draft={draft} />
    </Suspense>
  );
}

interface EditorWithDraftProps extends TranscriptEditorProps {
  draft: Promise<TranscriptDraft | undefined>;
}

function EditorWithDraft({ momentId, transcript, capabilities, place, onDone, draft }: EditorWithDraftProps) {
  const { t } = useTranslation();
  // Nothing below runs until the lookup has settled. That matters because useCorrections reads the
  // draft only when it sets up its first rows; a draft that came later would be ignored.
  const restored = use(draft);
  const { rows, groups, actions, hasEdits, busy, problem, savedRevision, report, save, rejoin } =
    useCorrections(momentId, transcript, restored);
  const list = useRef<HTMLDivElement>(null);
  const savedPanel = useSuccession<HTMLElement>(savedRevision);
  // Glides to the line that was noted before the switch. returnTo empties the note as it reads it,
  // so a second run of this effect moves nothing.
  useEffect(() => returnTo(place), [place]);
  // One object for as long as t is the same. A new one at each render would defeat the memo of the
  // groups and rows, and each letter typed would draw them all anew.
  const texts = useMemo<RowTexts>(
    () => ({
      self: t('common.speakerSelf'),
      other: t('common.speakerOther'),
      placeholder: t('detail.transcriptSegmentPlaceholder'),
      insertBelow: t('detail.transcriptInsertBelow'),
      remove: t('common.delete'),
      elsewhere: t('common.savedElsewhere'),
      takeElsewhere: t('common.takeElsewhere'),
    }),
    [t],
  );
  const mostRows = capabilities.max_transcript_segments;
  // The limit itself is still allowed: with a limit of 500, 500 rows can be saved and 501 can't.
  const hasTooMany = rows.length > mostRows;
  const canSave = hasEdits && !hasTooMany;
  const namesSpeakers = rows.some((row) => row.speaker_display_name || row.speaker_subject);

  function saveUnlessBlank() {
    // White space alone counts as blank, because send trims the texts. The first such row stops
    // the save and gets the focus instead.
    const blank = rows.findIndex(({ text }) => !text.trim());
    if (blank < 0) {
      // Noted while the rows are still on the page: after a successful save the panel stands in
      // their place, and there would be no line left to measure.
      noteLine(place);
      void save();
      return;
    }
    report(t('detail.transcriptEmptySegment'));
    const lines = list.current?.querySelectorAll('.pv-editor-row');
    // The index in rows is also the index among the drawn rows, since rows are the groups joined
    // in their order. A group with a blank row has its fields even far from the window, so there
    // is a textarea to focus.
    lines?.[blank]?.querySelector('textarea')?.focus();
  }

  /** By keyboard, the button may lie a hundred lines away. */
  function saveByKey(event: KeyboardEvent) {
    if (event.key !== 's' || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
    // Also when there is nothing to save, or else the browser would open its own dialog for saving
    // the page.
    event.preventDefault();
    // The key doesn't pass through the button, so the conditions that disable the button are
    // checked here again, and a second save can't start while one is under way.
    if (canSave && !busy) saveUnlessBlank();
  }

  function cancel() {
    // A draft left behind would be found by useTranscriptEditing and open the editor again. The
    // line is noted before onDone, which takes the rows away.
    dropDraft(draftSubject(momentId));
    noteLine(place);
    onDone();
  }

  // Set only once a save has succeeded. This return stands behind the hooks, since React needs
  // them to run in the same order at each render.
  if (savedRevision !== undefined)
    return <SavedPanel ref={savedPanel} momentId={momentId} revision={savedRevision} onDone={onDone} />;
  return (
    <section
      className={`pv-card pv-editor ${namesSpeakers ? 'has-speakers' : ''}`}
      aria-label={t('detail.editTranscript')}
      onKeyDown={saveByKey}
    >
      <header className="pv-editor__head">
        <p className="pv-editor__hint">
          {t('detail.transcriptEditing', { n: rows.length, count: rows.length })}
        </p>
        <Button type="button" size="sm" variant="ghost" disabled={busy} onClick={cancel}>
          {t('common.cancel')}
        </Button>
        <Button
          type="button"
          size="sm"
          loading={busy}
          disabled={!canSave}
          aria-keyshortcuts="Control+S Meta+S"
          onClick={saveUnlessBlank}
        >
          {t('common.save')}
        </Button>
        {restored && <p role="status">{t('common.editsRestored')}</p>}
        {hasTooMany && <ErrorBanner message={t('detail.transcriptTooManySegments', { n: mostRows })} />}
        {problem === 'conflict' ? (
          <ErrorBanner
            message={t('detail.transcriptConflict')}
            retryLabel={t('detail.transcriptRejoin')}
            onRetry={() => void rejoin()}
          />
        ) : (
          problem && <ErrorBanner message={problem.message} />
        )}
      </header>
      {/* What is typed while a save is on its way would not be part of it. */}
      <div ref={list} inert={busy} className="pv-editor__rows">
        {groups.map((group, index) => (
          <EditorGroup key={index} rows={group} texts={texts} actions={actions} canDelete={rows.length > 1} />
        ))}
      </div>
    </section>
  );
}

interface SavedPanelProps {
  ref: Ref<HTMLElement>;
  momentId: number;
  revision: number;
  onDone: () => void;
}

function SavedPanel({ ref, momentId, revision, onDone }: SavedPanelProps) {
  const { t } = useTranslation();
  const announce = useMinutesMaking();

  function regenerate() {
    onDone();
    // Made from the revision that the save has just returned, not from the one that editing began
    // with. The editor is closed first and doesn't wait for the new summary.
    announce(useMomentsStore.getState().regenerateMomentSummary(momentId, revision));
  }
  return (
    <section ref={ref} tabIndex={-1} className="pv-card pv-editor-saved" role="status">
      <h3 className="pv-h3">{t('detail.transcriptSaved')}</h3>
      <p className="pv-muted">{t('detail.transcriptSavedHint')}</p>
      <div className="pv-editor-saved__actions">
        <Button type="button" onClick={regenerate}>
          {t('detail.regenerateSummary')}
        </Button>
        <Button type="button" variant="ghost" onClick={onDone}>
          {t('detail.regenerateLater')}
        </Button>
      </div>
    </section>
  );
}
