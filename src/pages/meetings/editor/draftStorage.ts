// Where corrections wait while they are not saved.
import { findDraft } from '../../../core/unsaved/drafts';
import type { TranscriptDraft } from './transcriptDraft';

export const draftSubject = (momentId: number) => `transcript.${momentId}`;

export async function findTranscriptDraft(momentId: number): Promise<TranscriptDraft | undefined> {
  const draft = (await findDraft(draftSubject(momentId))) as Partial<TranscriptDraft> | undefined;
  // The cast above checks nothing. Without a list of edits and the segments' former state, which
  // withDraft both reads, there is no draft.
  return Array.isArray(draft?.edits) && draft.before ? (draft as TranscriptDraft) : undefined;
}
