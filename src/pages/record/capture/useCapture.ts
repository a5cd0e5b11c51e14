// Saves notes, links, pictures and files, and tells the user what became of them.
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { currentOwnerId } from '../../../core/auth/authStore';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { routes } from '../../../core/routes';
import { calendarDay } from '../../../core/time/calendarDays';
import { useToast } from '../../../core/ui/toast';
import { useWideViewport } from '../../../core/ui/useMediaQuery';
import { useTabNavigation } from '../../../core/ui/useTabNavigation';
import { dropDraft } from '../../../core/unsaved/drafts';
import { textOrFallback } from '../../../core/util/text';
import { assetToMomentSource } from '../../../recording/assets/momentSource';
import { probeMediaDuration } from '../../../recording/audio/duration';
import { momentTime } from '../../../recording/moments/momentTime';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { createMomentFor, onceOnly, uploadFor, type CaptureAttempt, type Captured } from './captureAttempts';
import {
  buildMarkdownFile,
  classifyUploadKind,
  deriveComposeTitle,
  isAudioOrVideoFile,
  momentTypeForSource,
} from './captureFiles';
import type { CaptureMode, WrittenMode } from './captureModes';
import { composeSubject, nothingWritten, type ComposeFields } from './composeDraft';
import { forgetPicture, pickPicture, usePickedPicture } from './pickedPicture';

const mostFileBytes = 50 * 1024 * 1024;
const mostNoteBytes = 2 * 1024 * 1024;

export interface Capture {
  /** What stands in the place that is shown is being saved. */
  busy: boolean;
  /** Of the upload, from 0 to 1. */
  progress: number;
  /** What stands in the fields: a file that comes meanwhile takes its title from there, and leaves a text alone. */
  keepDraft: (mode: CaptureMode, fields: ComposeFields) => void;
  /** @param pickerKind none when it was dropped or pasted */
  takeFile: (file: File, pickerKind?: 'image' | 'file') => Promise<void>;
  /** @param key the same for another try, also after a reload of the page */
  saveWritten: (mode: WrittenMode, fields: ComposeFields, key: string) => Promise<void>;
}

interface FileToSave {
  title: string;
  note?: string;
  /** Where it stands; none while he is writing something else there. */
  from?: CaptureMode;
  key?: string;
}

/** Nobody waits for what is on its way: he may record, write or go to another page, and stays there. */
export function useCapture(mode: CaptureMode, onMode: (mode: CaptureMode) => void): Capture {
  const { t } = useTranslation();
  const showToast = useToast();
  const navigate = useNavigate();
  const goTo = useTabNavigation();
  const isWide = useWideViewport();
  const [saving, setSaving] = useState<{ from: CaptureMode; progress: number }>();
  const draft = useRef<ComposeFields & { mode: CaptureMode }>({ mode: 'audio', ...nothingWritten });
  const shown = useRef<CaptureMode>(undefined);
  useEffect(() => {
    shown.current = mode;
    return () => {
      shown.current = undefined;
    };
  }, [mode]);

  /** @param content by which the same is known again */
  async function save(
    content: unknown[],
    work: (attempt: CaptureAttempt) => Promise<Captured>,
    { from, key }: Pick<FileToSave, 'from' | 'key'>,
  ): Promise<void> {
    if (from) setSaving({ from, progress: 0 });
    const ownerId = currentOwnerId();
    try {
      const { moment, message } = await onceOnly(content, work, key);
      showToast(message);
      if (!from || shown.current !== from) return;
      onMode('audio');
      // On a phone, whoever has added an old recording would look for it in vain among those of today.
      const isOfToday = calendarDay(momentTime(moment)) === calendarDay(new Date());
      if (isWide || isOfToday) goTo(routes.timeline);
      else void navigate(routes.moment(moment.id));
    } catch (failure) {
      // Who has signed out has agreed to lose it, and the next user has nothing to do with it.
      if (currentOwnerId() === ownerId) showToast(apiErrorMessage(failure), 'error');
    } finally {
      setSaving((last) => (last?.from === from ? undefined : last));
    }
  }

  const showProgress = (from: CaptureMode | undefined) => (progress: number) =>
    setSaving((last) => (last && last.from === from ? { from, progress } : last));

  async function takeFile(file: File, pickerKind?: 'image' | 'file') {
    if (file.size > mostFileBytes) return showToast(t('record.fileTooLarge'), 'error');
    if (!(await isReadable(file))) return showToast(t('record.fileUnreadable'), 'error');
    const { mode: place, title, text, uri } = draft.current;
    const isPicture = pickerKind ? pickerKind === 'image' : file.type.startsWith('image/');
    const isWriting = text !== '' || uri !== '';
    if (isPicture && (place === 'image' || !isWriting)) {
      pickPicture(file);
      onMode('image');
      return;
    }
    const name = nameOf(file, t('record.fileMode') + t('record.fallbackTitleSuffix'));
    if (isWriting) return saveFile(file, 'file', { title: name });
    onMode('file');
    return saveFile(file, 'file', { title: (place === 'file' && title.trim()) || name, from: 'file' });
  }

  async function saveFile(file: File, kind: 'image' | 'file', { title, note, from, key }: FileToSave) {
    const upload = async (attempt: CaptureAttempt) => {
      const isRecording = isAudioOrVideoFile(file);
      const durationSec = isRecording ? await probeMediaDuration(file).catch(() => undefined) : undefined;
      const onProgress = showProgress(from);
      const asset = await uploadFor(attempt, file, classifyUploadKind(file, kind), {
        durationSec,
        onProgress,
      });
      const source = assetToMomentSource(asset);
      const moment = await createMomentFor(attempt, {
        title,
        type: momentTypeForSource(asset.source_type),
        duration_sec: asset.duration_sec ?? durationSec,
        // "Tomorrow" counts from the day on which it was said.
        ...(isRecording && { occurred_at: new Date(file.lastModified).toISOString() }),
        sources: [note ? { ...source, text: note } : source],
      });
      if (from) dropDraft(composeSubject(from));
      forgetPicture(file);
      return { moment, message: note ? summarize(moment.id) : t('record.savedShortToast') };
    };
    await save([title, note, file.name, file.size, file.lastModified], upload, { from, key });
  }

  /** What was written is worth minutes. Answers what to tell the user, who needn't wait for them. */
  function summarize(momentId: number): string {
    const { processMoment } = useMomentsStore.getState();
    processMoment(momentId).catch(() => undefined);
    return t('record.savedGenerating');
  }

  async function saveLink(title: string, { text, uri }: ComposeFields, key: string) {
    const create = async (attempt: CaptureAttempt) => {
      const source = { type: 'link' as const, uri: uri.trim(), text: text.trim() || undefined };
      const moment = await createMomentFor(attempt, { title, type: 'link', sources: [source] });
      dropDraft(composeSubject('link'));
      return { moment, message: t('record.savedShortToast') };
    };
    await save(['link', title, text, uri], create, { from: 'link', key });
  }

  async function saveNote(title: string, { text }: ComposeFields, key: string) {
    const file = buildMarkdownFile(title, text);
    if (file.size > mostNoteBytes) return showToast(t('record.textDocumentTooLarge'), 'error');
    const create = async (attempt: CaptureAttempt) => {
      const asset = await uploadFor(attempt, file, 'file', { onProgress: showProgress('text') });
      const sources = [assetToMomentSource(asset)];
      const moment = await createMomentFor(attempt, { title, type: 'note', sources });
      dropDraft(composeSubject('text'));
      return { moment, message: summarize(moment.id) };
    };
    await save(['text', title, text], create, { from: 'text', key });
  }

  async function savePicture(ownTitle: string, { text }: ComposeFields, key: string) {
    const { picture } = usePickedPicture.getState();
    if (!picture) return;
    const name = nameOf(picture, t('record.imageMode') + t('record.fallbackTitleSuffix'));
    const title = ownTitle || deriveComposeTitle(text, '', name);
    await saveFile(picture, 'image', { title, note: text.trim(), from: 'image', key });
  }

  return {
    busy: saving?.from === mode,
    progress: saving?.progress ?? 0,
    keepDraft(place, fields) {
      draft.current = { mode: place, ...fields };
    },
    takeFile,
    saveWritten(place, fields, key) {
      const ownTitle = fields.title.trim();
      if (place === 'image') return savePicture(ownTitle, fields, key);
      const label = t(place === 'link' ? 'record.linkMode' : 'record.noteLabel');
      const title =
        ownTitle || deriveComposeTitle(fields.text, fields.uri, label + t('record.fallbackTitleSuffix'));
      return place === 'link' ? saveLink(title, fields, key) : saveNote(title, fields, key);
    },
  };
}

/** Browsers call every pasted picture the same. */
function nameOf({ name }: File, label: string): string {
  return name === 'image.png' ? label : textOrFallback(name, label);
}

/** Not a dropped folder, nor a file that has been moved since, and with something in it. */
async function isReadable(file: File): Promise<boolean> {
  const beginning = await file
    .slice(0, 1)
    .arrayBuffer()
    .catch(() => undefined);
  return Boolean(beginning?.byteLength);
}
