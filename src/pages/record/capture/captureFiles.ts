// What becomes of a picked file or a written text: its kind, its title, its name.
import type { MomentType, SourceType } from '../../../api/records/moment';
import { cutText, cutUnits } from '../../../core/util/text';
import type { AssetKind } from '../../../recording/assets/uploadOptions';
import { beginningLength } from '../../../recording/moments/defaultTitle';

/** UTF-16 units, as a form field counts them. */
const titleSourceLength = 200;
const fileNameCharacters = 60;

const extensions = {
  audio: ['aac', 'caf', 'flac', 'm4a', 'mp3', 'oga', 'ogg', 'opus', 'wav'],
  image: ['gif', 'heic', 'heif', 'jpeg', 'jpg', 'png', 'webp'],
  pdf: ['pdf'],
  video: ['mov', 'mp4', 'mpeg', 'webm'],
};

type NamedFile = Pick<File, 'name' | 'type'>;

export function classifyUploadKind(file: NamedFile, pickerKind: 'image' | 'file'): AssetKind {
  const extension = extensionOf(file.name);
  if (file.type.startsWith('audio/') || extensions.audio.includes(extension)) return 'audio';
  if (file.type.startsWith('image/') || extensions.image.includes(extension)) return 'image';
  if (file.type === 'application/pdf' || extensions.pdf.includes(extension)) return 'pdf';
  return pickerKind;
}

export function isAudioOrVideoFile({ name, type }: NamedFile): boolean {
  const isNamedSo = [...extensions.audio, ...extensions.video].includes(extensionOf(name));
  return /^(audio|video)\//.test(type) || isNamedSo;
}

export function momentTypeForSource(type: SourceType): MomentType {
  if (type === 'audio') return 'conversation';
  return type === 'image' ? 'image' : 'file';
}

/** The beginning of what was written, else the link, else the given label. */
export function deriveComposeTitle(text: string, uri: string, label: string): string {
  const beginning = cutUnits(text.trim(), titleSourceLength).replace(/\s+/g, ' ');
  return (
    shortenToWords(beginning, beginningLength) ||
    shortenKeepingExtension(uri.trim().replace(/^https?:\/\//, ''), beginningLength) ||
    label
  );
}

/** Text without spaces, or with a long last word, is cut where it must be. */
function shortenToWords(text: string, length: number): string {
  if (text.length <= length) return text;
  const words = text.slice(0, Math.max(0, text.lastIndexOf(' ', length - 1)));
  return `${words.length > length / 2 ? words : cutUnits(text, length - 1)}…`;
}

function shortenKeepingExtension(value: string, length: number): string {
  if (value.length <= length) return value;
  const dot = value.lastIndexOf('.');
  const extension = dot > 0 && value.length - dot <= 8 ? value.slice(dot) : '';
  return `${cutUnits(value, Math.max(1, length - extension.length - 1))}…${extension}`;
}

export function buildMarkdownFile(title: string, text: string): File {
  const content = text.trim();
  if (!content) throw new Error('Text document content cannot be empty');
  return new File([`${content}\n`], `${safeFileName(title)}.md`, { type: 'text/markdown' });
}

function safeFileName(title: string): string {
  const name = title
    // oxlint-disable-next-line no-control-regex
    .replace(/[\u0000-\u001F\u007F/\\?%*:|"<>]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/[. ]+$/, '');
  return cutText(name, fileNameCharacters) || 'text-record';
}

function extensionOf(filename: string): string {
  return filename.split('.').at(-1)!.toLowerCase();
}
