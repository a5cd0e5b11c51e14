// Notes, links, pictures and files on their way into the timeline. One at a time; a second try after a lost answer, or while
// the first still goes on behind other pages, makes no second moment.
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { create as createStore } from 'zustand';
import type { NewMoment } from '../../api/moments';
import { currentOwnerId } from '../../core/auth/authStore';
import { apiErrorMessage } from '../../core/errors/apiError';
import { routes } from '../../core/routes';
import { useToast } from '../../core/ui/toast';
import { useTabNavigation } from '../../core/ui/useTabNavigation';
import { dropDraft } from '../../core/unsaved/drafts';
import { randomId } from '../../core/util/random';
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
  saveTextOrLink: (mode: 'text' | 'link', fields: ComposeFields) => Promise<void>;
}

/** Sent again under the same key, a moment isn't made twice; its upload goes on where it broke off. */
interface Attempt {
  key: string;
  checkpoint?: UploadCheckpoint;
  /** Whoever comes back and saves the same again waits for the same. */
  underWay?: Promise<string | undefined>;
}

/** By their owner and content. */
const attempts = new Map<string, Attempt>();

const useUnderWay = createStore<{ count: number }>()(() => ({ count: 0 }));
const countUnderWay = (change: 1 | -1) => useUnderWay.setState(({ count }) => ({ count: count + change }));

/** Also of a visit before: what was begun goes on behind other pages. */
export function useIsCapturing(): boolean {
  return useUnderWay(({ count }) => count > 0);
}

/** Goes on with the attempt that failed before with the same content, if there was one. */
async function onceOnly(content: unknown, work: (attempt: Attempt) => Promise<string | undefined>) {
  const name = JSON.stringify([currentOwnerId(), content]);
  const attempt = attempts.get(name) ?? { key: randomId() };
  attempts.set(name, attempt);
  attempt.underWay ??= work(attempt).finally(() => {
    attempt.underWay = undefined;
  });
  const result = await attempt.underWay;
  attempts.delete(name);
  return result;
}

function create(attempt: Attempt, moment: Omit<NewMoment, 'occurred_at' | 'idempotency_key'>) {
  const now = new Date().toISOString();
  return useMomentsStore
    .getState()
    .createMoment({ ...moment, occurred_at: now, idempotency_key: attempt.key });
}

/** Not a dropped folder, nor a file that has been moved since, and with something in it. */
async function isReadable(file: File): Promise<boolean> {
  const beginning = await file
    .slice(0, 1)
    .arrayBuffer()
    .catch(() => undefined);
  return Boolean(beginning?.byteLength);
}

/** @param onSaved what was written is in the timeline: the page may begin anew */
export function useCapture(onSaved: () => void): Capture {
  const { t } = useTranslation();
  const toast = useToast();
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

  function upload(attempt: Attempt, file: File, kind: AssetKind, durationSec?: number) {
    return uploadMomentAsset(file, kind, {
      durationSec,
      onProgress: setProgress,
      checkpoint: attempt.checkpoint,
      onCheckpoint: (checkpoint) => {
        attempt.checkpoint = checkpoint;
      },
    });
  }

  /** @param work gives what to tell the user; nothing when he has been told already */
  async function whileBusy(work: () => Promise<string | undefined>, stay = false): Promise<void> {
    setBusy(true);
    setProgress(0);
    countUnderWay(1);
    try {
      const saved = await work();
      if (saved === undefined) return;
      toast(saved);
      // Who has gone to another page meanwhile, or is still writing, stays there.
      if (stay || !isShown.current) return;
      onSaved();
      goTo(routes.timeline);
    } catch (failure) {
      toast(apiErrorMessage(failure), 'error');
    } finally {
      setBusy(false);
      countUnderWay(-1);
    }
  }

  async function uploadPickedFile(file: File, pickerKind: 'image' | 'file') {
    if (file.size > mostFileBytes) {
      toast(t('record.fileTooLarge'), 'error');
      return;
    }
    if (!(await isReadable(file))) {
      toast(t('record.fileUnreadable'), 'error');
      return;
    }
    const { mode, title, text, uri } = draft.current;
    const isWriting = text !== '' || uri !== '';
    const label = t(pickerKind === 'image' ? 'record.imageMode' : 'record.fileMode');
    const ownTitle = isWriting ? '' : title.trim();
    const save = async (attempt: Attempt) => {
      const durationSec = isAudioOrVideoFile(file)
        ? await probeMediaDuration(file).catch(() => undefined)
        : undefined;
      const asset = await upload(attempt, file, classifyUploadKind(file, pickerKind), durationSec);
      await create(attempt, {
        title: ownTitle || textOrFallback(file.name, label + t('record.fallbackTitleSuffix')),
        type: momentTypeForSource(asset.source_type),
        duration_sec: asset.duration_sec ?? durationSec,
        sources: [assetToMomentSource(asset)],
      });
      if (ownTitle) dropDraft(composeSubject(mode));
      return t('record.savedShortToast');
    };
    const content = [ownTitle, file.name, file.size, file.lastModified];
    await whileBusy(() => onceOnly(content, save), isWriting);
  }

  async function saveTextOrLink(mode: 'text' | 'link', { title: typed, text, uri }: ComposeFields) {
    const label = t(mode === 'link' ? 'record.linkMode' : 'record.noteLabel');
    const title = typed.trim() || deriveComposeTitle(text, uri, label + t('record.fallbackTitleSuffix'));
    await whileBusy(() =>
      onceOnly([mode, title, text, uri], async (attempt) => {
        if (mode === 'link') {
          const source = { type: 'link' as const, uri: uri.trim(), text: text.trim() || undefined };
          await create(attempt, { title, type: 'link', sources: [source] });
          dropDraft(composeSubject(mode));
          return t('record.savedShortToast');
        }
        const file = buildMarkdownFile(title, text);
        if (file.size > mostNoteBytes) {
          toast(t('record.textDocumentTooLarge'), 'error');
          return undefined;
        }
        const asset = await upload(attempt, file, 'file');
        const moment = await create(attempt, { title, type: 'note', sources: [assetToMomentSource(asset)] });
        dropDraft(composeSubject(mode));
        void useMomentsStore
          .getState()
          .processMoment(moment.id)
          .catch(() => undefined);
        return t('record.savedGenerating');
      }),
    );
  }

  return {
    busy,
    progress,
    keepDraft(mode, fields) {
      draft.current = { mode, ...fields };
    },
    uploadPickedFile,
    saveTextOrLink,
  };
}
