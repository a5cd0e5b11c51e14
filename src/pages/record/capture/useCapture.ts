// Saves notes, links, pictures and files, and tells the user what became of them.
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { currentOwnerId } from '../../../core/auth/authStore';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { routes } from '../../../core/routes';
import { useToast } from '../../../core/ui/toast';
import { useTabNavigation } from '../../../core/ui/useTabNavigation';
import { dropDraft } from '../../../core/unsaved/drafts';
import { textOrFallback } from '../../../core/util/text';
import { assetToMomentSource } from '../../../recording/assets/momentSource';
import { probeMediaDuration } from '../../../recording/audio/duration';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { createMomentFor, onceOnly, uploadFor, type CaptureAttempt } from './captureAttempts';
import {
  buildMarkdownFile,
  classifyUploadKind,
  deriveComposeTitle,
  isAudioOrVideoFile,
  momentTypeForSource,
} from './captureFiles';
import type { CaptureMode } from './captureModes';
import { composeSubject, nothingWritten, type ComposeFields } from './composeDraft';

const mostFileBytes = 50 * 1024 * 1024;
const mostNoteBytes = 2 * 1024 * 1024;

export interface Capture {
  busy: boolean;
  /** Of the upload, from 0 to 1. */
  progress: number;
  /** What stands in the fields: a file that comes meanwhile takes its title from there, and leaves a text alone. */
  keepDraft: (mode: CaptureMode, fields: ComposeFields) => void;
  uploadPickedFile: (file: File, pickerKind: 'image' | 'file') => Promise<void>;
  /** @param key the same for another try, also after a reload of the page */
  saveTextOrLink: (mode: 'text' | 'link', fields: ComposeFields, key: string) => Promise<void>;
}

/** @param onSaved what was written is in the timeline: the page may begin anew */
export function useCapture(onSaved: () => void): Capture {
  const { t } = useTranslation();
  const showToast = useToast();
  const goTo = useTabNavigation();
  const [busy, setBusy] = useState(false);
  const [progress, setProgress] = useState(0);
  const draft = useRef<ComposeFields & { mode: CaptureMode }>({ mode: 'audio', ...nothingWritten });
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  /**
   * @param content by which the same is known again
   * @param work gives what to tell the user
   * @param options.key as `saveTextOrLink` has it
   * @param options.stay he is still writing something else
   */
  async function save(
    content: unknown[],
    work: (attempt: CaptureAttempt) => Promise<string>,
    { key, stay = false }: { key?: string; stay?: boolean } = {},
  ): Promise<void> {
    setBusy(true);
    setProgress(0);
    const ownerId = currentOwnerId();
    try {
      showToast(await onceOnly(content, work, key));
      // Who has gone to another page meanwhile stays there.
      if (stay || !isShown.current) return;
      onSaved();
      goTo(routes.timeline);
    } catch (failure) {
      // Who has signed out has agreed to lose it, and the next user has nothing to do with it.
      if (currentOwnerId() === ownerId) showToast(apiErrorMessage(failure), 'error');
    } finally {
      setBusy(false);
    }
  }

  async function uploadPickedFile(file: File, pickerKind: 'image' | 'file') {
    if (file.size > mostFileBytes) return showToast(t('record.fileTooLarge'), 'error');
    if (!(await isReadable(file))) return showToast(t('record.fileUnreadable'), 'error');
    const { mode, title, text, uri } = draft.current;
    const isWriting = text !== '' || uri !== '';
    const ownTitle = isWriting ? '' : title.trim();
    const label = t(pickerKind === 'image' ? 'record.imageMode' : 'record.fileMode');

    const content = [ownTitle, file.name, file.size, file.lastModified];
    const upload = async (attempt: CaptureAttempt) => {
      const isRecording = isAudioOrVideoFile(file);
      const durationSec = isRecording ? await probeMediaDuration(file).catch(() => undefined) : undefined;
      const kind = classifyUploadKind(file, pickerKind);
      const asset = await uploadFor(attempt, file, kind, { durationSec, onProgress: setProgress });
      await createMomentFor(attempt, {
        title: ownTitle || textOrFallback(file.name, label + t('record.fallbackTitleSuffix')),
        type: momentTypeForSource(asset.source_type),
        duration_sec: asset.duration_sec ?? durationSec,
        // "Tomorrow" counts from the day on which it was said.
        ...(isRecording && { occurred_at: new Date(file.lastModified).toISOString() }),
        sources: [assetToMomentSource(asset)],
      });
      if (ownTitle) dropDraft(composeSubject(mode));
      return t('record.savedShortToast');
    };
    await save(content, upload, { stay: isWriting });
  }

  async function saveLink(title: string, { text, uri }: ComposeFields, key: string) {
    const create = async (attempt: CaptureAttempt) => {
      const source = { type: 'link' as const, uri: uri.trim(), text: text.trim() || undefined };
      await createMomentFor(attempt, { title, type: 'link', sources: [source] });
      dropDraft(composeSubject('link'));
      return t('record.savedShortToast');
    };
    await save(['link', title, text, uri], create, { key });
  }

  async function saveNote(title: string, { text }: ComposeFields, key: string) {
    const file = buildMarkdownFile(title, text);
    if (file.size > mostNoteBytes) return showToast(t('record.textDocumentTooLarge'), 'error');
    const create = async (attempt: CaptureAttempt) => {
      const asset = await uploadFor(attempt, file, 'file', { onProgress: setProgress });
      const sources = [assetToMomentSource(asset)];
      const { id } = await createMomentFor(attempt, { title, type: 'note', sources });
      dropDraft(composeSubject('text'));
      void useMomentsStore
        .getState()
        .processMoment(id)
        .catch(() => undefined);
      return t('record.savedGenerating');
    };
    await save(['text', title, text], create, { key });
  }

  return {
    busy,
    progress,
    keepDraft(mode, fields) {
      draft.current = { mode, ...fields };
    },
    uploadPickedFile,
    saveTextOrLink(mode, fields, key) {
      const label = t(mode === 'link' ? 'record.linkMode' : 'record.noteLabel');
      const title =
        fields.title.trim() ||
        deriveComposeTitle(fields.text, fields.uri, label + t('record.fallbackTitleSuffix'));
      return mode === 'link' ? saveLink(title, fields, key) : saveNote(title, fields, key);
    },
  };
}

/** Not a dropped folder, nor a file that has been moved since, and with something in it. */
async function isReadable(file: File): Promise<boolean> {
  const beginning = await file
    .slice(0, 1)
    .arrayBuffer()
    .catch(() => undefined);
  return Boolean(beginning?.byteLength);
}
