// What is being written waits in storage until it is in the timeline: another page, or a recording that begins, must not cost it.
import type { CaptureMode } from './captureModes';

export interface ComposeFields {
  title: string;
  text: string;
  uri: string;
}

export const nothingWritten: ComposeFields = { title: '', text: '', uri: '' };

export const composeSubject = (mode: CaptureMode) => `capture.${mode}`;
