// The editor's rows, and their way to the service.
import { useMemo, useState } from 'react';
import type { TranscriptRecord } from '../../../api/records/transcript';
import { dropDraft } from '../../../core/unsaved/drafts';
import { useKeptDraft } from '../../../core/unsaved/useKeptDraft';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { inGroups } from '../../../minutes/transcript/lineGroups';
import { isTranscriptConflict } from '../../../recording/moments/momentDetail';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { draftSubject } from './draftStorage';
import { diffTranscriptEdits, toEditorSegments, type EditorSegment } from './editorSegments';
import { draftOf, isSaved, newRow, withDraft, type TranscriptDraft } from './transcriptDraft';

type Problem = 'conflict' | { message: string };

/** These stay the same for as long as the editor is open. */
export interface RowActions {
  write(key: string, text: string): void;
  insertBelow(key: string): void;
  remove(key: string): void;
}

export function useCorrections(
  momentId: number,
  transcript: TranscriptRecord,
  draft: TranscriptDraft | undefined,
) {
  /** What the corrections rest on. */
  const [base, setBase] = useState(transcript);
  /** A letter more in one of thousands of rows draws only its group anew. */
  const [groups, setGroups] = useState(() =>
    inGroups(draft ? withDraft(transcript, draft) : toEditorSegments(transcript.segments)),
  );
  const rows = useMemo(() => groups.flat(), [groups]);
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<Problem>();
  const [savedRevision, setSavedRevision] = useState<number>();
  const edits = useMemo(() => diffTranscriptEdits(base.segments, rows), [base, rows]);
  const draftNow = useMemo(() => (edits.length > 0 ? draftOf(base, edits) : undefined), [base, edits]);
  useKeptDraft(draftSubject(momentId), draftNow);

  const [actions] = useState<RowActions>(() => {
    const replace = (key: string, replacement: (row: EditorSegment) => EditorSegment[]) =>
      setGroups((groups) =>
        groups.map((rows) =>
          rows.some((row) => row.key === key)
            ? rows.flatMap((row) => (row.key === key ? replacement(row) : [row]))
            : rows,
        ),
      );
    return {
      write: (key, text) => replace(key, (row) => [{ ...row, text }]),
      insertBelow(key) {
        replace(key, (row) => [row, { ...newRow('', row), isFresh: true }]);
      },
      remove: (key) => replace(key, () => []),
    };
  });

  const reload = () => useMomentsStore.getState().reloadRunTranscript(base.run_id);

  async function run(work: () => Promise<void>) {
    setBusy(true);
    setProblem(undefined);
    try {
      await work();
    } catch (failure) {
      setProblem(isTranscriptConflict(failure) ? 'conflict' : { message: apiErrorMessage(failure) });
    } finally {
      setBusy(false);
    }
  }

  async function send(): Promise<TranscriptRecord> {
    const trimmed = edits.map((edit) =>
      edit.kind === 'upsert' ? { ...edit, text: edit.text.trim() } : edit,
    );
    const { updateRunTranscript } = useMomentsStore.getState();
    try {
      return await updateRunTranscript(base.run_id, trimmed, base.revision);
    } catch (failure) {
      if (!isTranscriptConflict(failure)) throw failure;
      // Perhaps with our own earlier save, whose answer was lost on the way.
      const latest = await reload().catch(() => undefined);
      if (latest && isSaved(latest, draftOf(base, trimmed))) return latest;
      // Or a speaker has got a name, and the words are the same.
      if (latest && diffTranscriptEdits(base.segments, toEditorSegments(latest.segments)).length === 0)
        return updateRunTranscript(base.run_id, trimmed, latest.revision);
      throw failure;
    }
  }

  return {
    rows,
    groups,
    actions,
    hasEdits: edits.length > 0,
    busy,
    problem,
    savedRevision,
    report: (message: string) => setProblem({ message }),
    save: () =>
      run(async () => {
        const saved = await send();
        // At once, since the editor may have been left meanwhile.
        dropDraft(draftSubject(momentId));
        setBase(saved);
        setGroups(inGroups(toEditorSegments(saved.segments)));
        setSavedRevision(saved.revision);
      }),
    /** After a conflict: the corrections, made again on what others have saved. */
    rejoin: () =>
      run(async () => {
        const latest = await reload();
        setGroups(inGroups(withDraft(latest, draftOf(base, edits))));
        setBase(latest);
      }),
  };
}
