// Notes, links, pictures and files on their way into the timeline. One at a time; a second try after a lost answer makes
// no second moment.
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { NewMoment } from '../../api/moments';
import { apiErrorMessage } from '../../core/errors/apiError';
import { routes } from '../../core/routes';
import { useToast } from '../../core/ui/toast';
import { useTabNavigation } from '../../core/ui/useTabNavigation';
import { createKey } from '../../core/util/createKey';
import { textOrFallback } from '../../core/util/text';
import { assetToMomentSource } from '../../recording/assets/momentSource';
import { uploadMomentAsset } from '../../recording/assets/uploadAsset';
import type { AssetKind, UploadCheckpoint } from '../../recording/assets/uploadOptions';
import { probeMediaDuration } from '../../recording/audio/duration';
import { useMomentsStore } from '../../recording/moments/momentsStore';
import {
  buildMarkdownFile,
  classifyUploadKind,
  deriveComposeTitle,
  isAudioOrVideoFile,
  momentTypeForSource,
} from './captureFiles';

const mostFileBytes = 50 * 1024 * 1024;
const mostNoteBytes = 2 * 1024 * 1024;

export interface ComposeFields {
  title: string;
  text: string;
  uri: string;
}

export interface Capture {
  busy: boolean;
  /** Of the upload, from 0 to 1. */
  progress: number;
  uploadPickedFile: (file: File | undefined, pickerKind: 'image' | 'file') => Promise<void>;
  saveTextOrLink: (mode: 'text' | 'link', fields: ComposeFields) => Promise<void>;
}

/** @param onSaved what was written is in the timeline: the page may begin anew */
export function useCapture(onSaved: () => void): Capture {
  const { t } = useTranslation();
  const toast = useToast();
  const goTo = useTabNavigation();
  const [busy, setBusy] = useState(false);
  const [progress, setProgress] = useState(0);
  const momentKey = useRef(createKey());
  const lastUpload = useRef<{ content: string; checkpoint?: UploadCheckpoint }>({ content: '' });

  /** The same content sent again goes on where its upload broke off. */
  async function upload(file: File, kind: AssetKind, content: unknown, durationSec?: number) {
    const text = JSON.stringify(content);
    if (lastUpload.current.content !== text) lastUpload.current = { content: text };
    const attempt = lastUpload.current;
    return uploadMomentAsset(file, kind, {
      durationSec,
      onProgress: setProgress,
      checkpoint: attempt.checkpoint,
      onCheckpoint: (checkpoint) => {
        attempt.checkpoint = checkpoint;
      },
    });
  }

  async function createOnce(moment: Omit<NewMoment, 'occurred_at' | 'idempotency_key'>) {
    const created = await useMomentsStore.getState().createMoment({
      ...moment,
      occurred_at: new Date().toISOString(),
      idempotency_key: momentKey.current.keyFor(moment),
    });
    momentKey.current.renew();
    lastUpload.current = { content: '' };
    return created;
  }

  /** False when it failed; the user has been told. */
  async function whileBusy(work: () => Promise<string | undefined>): Promise<void> {
    setBusy(true);
    setProgress(0);
    try {
      const saved = await work();
      if (saved === undefined) return;
      toast(saved);
      onSaved();
      goTo(routes.timeline);
    } catch (failure) {
      toast(apiErrorMessage(failure), 'error');
    } finally {
      setBusy(false);
    }
  }

  async function uploadPickedFile(file: File | undefined, pickerKind: 'image' | 'file') {
    if (!file) return;
    if (file.size > mostFileBytes) {
      toast(t('record.fileTooLarge'), 'error');
      return;
    }
    await whileBusy(async () => {
      const durationSec = isAudioOrVideoFile(file)
        ? await probeMediaDuration(file).catch(() => undefined)
        : undefined;
      const content = [file.name, file.size, file.lastModified];
      const asset = await upload(file, classifyUploadKind(file, pickerKind), content, durationSec);
      const label = t(pickerKind === 'image' ? 'record.imageMode' : 'record.fileMode');
      await createOnce({
        title: textOrFallback(file.name, label + t('record.fallbackTitleSuffix')),
        type: momentTypeForSource(asset.source_type),
        duration_sec: asset.duration_sec ?? durationSec,
        sources: [assetToMomentSource(asset)],
      });
      return t('record.savedShortToast');
    });
  }

  async function saveTextOrLink(mode: 'text' | 'link', { title: typed, text, uri }: ComposeFields) {
    const label = t(mode === 'link' ? 'record.linkMode' : 'record.noteLabel');
    const title = typed.trim() || deriveComposeTitle(text, uri, label + t('record.fallbackTitleSuffix'));
    await whileBusy(async () => {
      if (mode === 'link') {
        await createOnce({
          title,
          type: 'link',
          sources: [{ type: 'link', uri: uri.trim(), text: text.trim() || undefined }],
        });
        return t('record.savedShortToast');
      }
      const file = buildMarkdownFile(title, text);
      if (file.size > mostNoteBytes) {
        toast(t('record.textDocumentTooLarge'), 'error');
        return undefined;
      }
      const asset = await upload(file, 'file', [title, text]);
      const moment = await createOnce({ title, type: 'note', sources: [assetToMomentSource(asset)] });
      void useMomentsStore
        .getState()
        .processMoment(moment.id)
        .catch(() => undefined);
      return t('record.savedGenerating');
    });
  }

  return { busy, progress, uploadPickedFile, saveTextOrLink };
}
