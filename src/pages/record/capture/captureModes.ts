import type { ParseKeys } from 'i18next';
import type { RecordingSource } from '../../../recording/audio/sources';

export type CaptureMode = 'audio' | 'text' | 'image' | 'file' | 'link';
/** Saved by a press on a button; a file goes up as soon as it is there. */
export type WrittenMode = 'text' | 'image' | 'link';

export const captureModes: readonly {
  mode: CaptureMode;
  labelKey: ParseKeys;
  glyph?: 'note' | 'image' | 'file' | 'link';
}[] = [
  { mode: 'audio', labelKey: 'record.audioMode' },
  { mode: 'text', labelKey: 'record.textMode', glyph: 'note' },
  { mode: 'image', labelKey: 'record.imageMode', glyph: 'image' },
  { mode: 'file', labelKey: 'record.fileMode', glyph: 'file' },
  { mode: 'link', labelKey: 'record.linkMode', glyph: 'link' },
];

export const audioSources: readonly { value: RecordingSource; labelKey: ParseKeys }[] = [
  { value: 'microphone', labelKey: 'record.source.microphone' },
  { value: 'system', labelKey: 'record.source.system' },
  { value: 'mixed', labelKey: 'record.source.mixed' },
];
