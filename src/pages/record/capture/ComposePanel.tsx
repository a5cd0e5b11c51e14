// A note, a link, an image or a file, in the place of the record button.
import { FileUp, ImagePlus, X } from 'lucide-react';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../../core/ui/Button';
import { IconButton } from '../../../core/ui/IconButton';
import { Spinner } from '../../../core/ui/Spinner';
import { TextArea, TextField } from '../../../core/ui/TextField';
import { useToast } from '../../../core/ui/toast';
import type { UnsavedForm } from '../../../core/unsaved/unsavedForm';
import { findUnsavedForm, useUnsavedForm } from '../../../core/unsaved/useUnsavedForm';
import { keepComposing } from '../../../core/util/keys';
import { parseUrl } from '../../../core/util/parseUrl';
import { characterCount, cutUnits } from '../../../core/util/text';
import { DictationButton } from '../../../recording/dictation/DictationButton';
import { captureModes, type CaptureMode, type WrittenMode } from './captureModes';
import { CaptureModeGlyph } from './CaptureModeTabs';
import { composeSubject, nothingWritten, type ComposeFields } from './composeDraft';
import { forgetPicture, usePickedPicture } from './pickedPicture';
import './composePanel.css';

export interface ComposeActions {
  busy: boolean;
  /** Of an upload, from 0 to 1. */
  progress: number;
  /** A file that was picked, or without a picker, dropped or pasted. */
  onFile: (file: File, pickerKind?: 'image' | 'file') => void;
  onDraft: (mode: CaptureMode, fields: ComposeFields) => void;
  /** @param key under which it is created, the same until something is changed */
  onSubmit: (mode: WrittenMode, fields: ComposeFields, key: string) => void;
}

interface ComposePanelProps extends ComposeActions {
  mode: Exclude<CaptureMode, 'audio'>;
}

/** UTF-16 units. */
const longestText = 100_000;
const imageTypes = 'image/jpeg,image/png,image/gif,image/webp,image/heic,image/heif';

const headings = {
  text: 'record.writeNow',
  image: 'record.addImage',
  file: 'record.addFile',
  link: 'record.pasteLink',
} as const;

export function ComposePanel(properties: ComposePanelProps) {
  const { mode } = properties;
  const [found, setFound] = useState<Pick<ComposeFormProps, 'draft'>>();
  // Not by suspending: React would show an empty card for a third of a second.
  useEffect(() => {
    void findUnsavedForm(composeSubject(mode), nothingWritten).then((draft) => setFound({ draft }));
  }, [mode]);
  return found && <ComposeForm {...properties} {...found} />;
}

interface ComposeFormProps extends ComposePanelProps {
  draft: UnsavedForm<ComposeFields> | undefined;
}

function ComposeForm({ mode, busy, progress, onFile, onDraft, onSubmit, draft }: ComposeFormProps) {
  const { t } = useTranslation();
  const { form: fields, change, keyToCreate } = useUnsavedForm(composeSubject(mode), nothingWritten, draft);
  const showToast = useToast();
  const changeText = (text: string) => {
    if (text.length > longestText) showToast(t('record.textCut', { n: longestText }), 'error');
    change({ text: cutUnits(text, longestText) });
  };
  const [dictating, setDictating] = useState(false);
  const textArea = useRef<HTMLTextAreaElement>(null);
  // What is being said stands at the end.
  useEffect(() => {
    if (dictating && fields.text) textArea.current?.scrollTo(0, textArea.current.scrollHeight);
  }, [dictating, fields.text]);
  const { picture } = usePickedPicture();
  const uri = withScheme(fields.uri);
  const isValid = {
    text: fields.text.trim() !== '',
    image: picture !== undefined,
    file: false,
    link: isWebUrl(uri),
  }[mode];
  const hasNote = mode === 'text' || (mode === 'image' && (picture !== undefined || fields.text !== ''));

  const keepDraft = useEffectEvent(onDraft);
  useEffect(() => {
    keepDraft(mode, fields);
    return () => keepDraft(mode, nothingWritten);
  }, [mode, fields]);

  return (
    <form
      className="pv-compose"
      aria-busy={busy}
      onKeyDown={keepComposing}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        if (mode !== 'file' && isValid && !dictating && !busy)
          onSubmit(mode, { ...fields, uri }, keyToCreate());
      }}
    >
      <header>
        <h3 className="pv-compose__title">
          <CaptureModeGlyph kind={captureModes.find((entry) => entry.mode === mode)?.glyph} size={18} />
          {t(headings[mode])}
        </h3>
        <p className="pv-compose__hint">{t('record.composeHint')}</p>
      </header>
      <TextField
        aria-label={t('record.titlePlaceholder')}
        placeholder={t('record.titlePlaceholder')}
        value={fields.title}
        // Not disabled: after a failure, whoever pressed Enter here goes on here.
        readOnly={busy}
        onChange={(event) => change({ title: event.target.value })}
      />
      {mode === 'image' && picture && <PickedPicture picture={picture} />}
      {(mode === 'file' || (mode === 'image' && !picture)) && (
        <FilePicker kind={mode} busy={busy} onFile={onFile} />
      )}
      {hasNote && (
        <TextArea
          ref={textArea}
          autoFocus
          aria-label={t('record.composePlaceholder')}
          placeholder={t('record.composePlaceholder')}
          rows={mode === 'text' ? 6 : 3}
          value={fields.text}
          readOnly={busy || dictating}
          onChange={(event) => changeText(event.target.value)}
        />
      )}
      {mode === 'link' && (
        <TextField
          type="url"
          autoFocus
          aria-label={t('record.linkMode')}
          placeholder="https://…"
          value={fields.uri}
          readOnly={busy}
          onChange={(event) => change({ uri: event.target.value })}
        />
      )}
      {(hasNote || mode === 'link') && (
        <footer className="pv-compose__foot">
          {hasNote && (
            <DictationButton
              scene="note"
              value={fields.text}
              onChange={changeText}
              disabled={busy}
              onStatusChange={(status) => setDictating(status !== 'idle')}
            />
          )}
          {hasNote && (
            <span className="pv-compose__hint pv-clock">
              {t('record.characterCount', { count: characterCount(fields.text) })}
            </span>
          )}
          <Button type="submit" loading={busy} disabled={!isValid || dictating}>
            {t('record.saveToTimeline')}
          </Button>
        </footer>
      )}
      {busy && (
        <div className="pv-compose__busy">
          <span role="status">
            <Spinner />
            {t('record.processingContent')}
          </span>
          {progress > 0 && <progress aria-label={t('record.processingContent')} value={progress} />}
        </div>
      )}
    </form>
  );
}

function PickedPicture({ picture }: { picture: File }) {
  const { t } = useTranslation();
  const show = useCallback(
    (image: HTMLImageElement) => {
      image.src = URL.createObjectURL(picture);
      return () => URL.revokeObjectURL(image.src);
    },
    [picture],
  );
  return (
    <div className="pv-compose__picture">
      <img ref={show} alt="" />
      <span className="pv-truncate">{picture.name}</span>
      <IconButton label={t('common.delete')} onClick={() => forgetPicture(picture)}>
        <X size={16} aria-hidden="true" />
      </IconButton>
    </div>
  );
}

interface FilePickerProps extends Pick<ComposeActions, 'busy' | 'onFile'> {
  kind: 'image' | 'file';
}

function FilePicker({ kind, busy, onFile }: FilePickerProps) {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);
  const Glyph = kind === 'image' ? ImagePlus : FileUp;
  return (
    <>
      <button
        type="button"
        autoFocus
        className="pv-compose__pick"
        aria-disabled={busy}
        onClick={() => busy || input.current?.click()}
      >
        <Glyph size={26} strokeWidth={1.6} aria-hidden="true" />
        {t(kind === 'image' ? 'record.addImageHint' : 'record.addFileHint')}
      </button>
      <input
        ref={input}
        type="file"
        hidden
        accept={kind === 'image' ? imageTypes : undefined}
        onChange={({ currentTarget }) => {
          const file = currentTarget.files?.[0];
          // Emptied, so that the same file can be picked again.
          currentTarget.value = '';
          if (file) onFile(file, kind);
        }}
      />
    </>
  );
}

/** "example.org/map" is how people write an address. */
function withScheme(address: string): string {
  const beginsWithHost = /^[^\s.:/@]+(\.[^\s.:/@]+)+([:/?#]|$)/.test(address.trim());
  return beginsWithHost ? `https://${address.trim()}` : address;
}

function isWebUrl(text: string): boolean {
  const url = parseUrl(text.trim());
  return url !== undefined && /^https?:$/.test(url.protocol) && url.hostname !== '';
}
