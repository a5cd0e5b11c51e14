// What is being written waits in storage until it is in the timeline: another page, or a recording that begins, must not cost it.
import { findDraft } from '../../core/unsaved/drafts';
import type { CaptureMode } from './captureModes';

export interface ComposeFields {
  title: string;
  text: string;
  uri: string;
}

export const nothingWritten: ComposeFields = { title: '', text: '', uri: '' };

export const composeSubject = (mode: CaptureMode) => `capture.${mode}`;

export async function findComposeDraft(mode: CaptureMode): Promise<ComposeFields> {
  const draft = (await findDraft(composeSubject(mode))) as Partial<ComposeFields> | undefined;
  const { title, text, uri } = { ...nothingWritten, ...draft };
  return { title: String(title), text: String(text), uri: String(uri) };
}
