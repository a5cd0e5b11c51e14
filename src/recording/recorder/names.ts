// What a recording is called: its moment, its file.
import { i18n } from '../../core/language/i18n';
import { twoDigits } from '../../core/util/numbers';
import { mimeEssence } from '../assets/mimeType';

/** As in "Recording · 09:30". */
export function defaultMomentTitle(now = new Date()): string {
  return i18n.t('recorder.momentTitlePrefix') + [now.getHours(), now.getMinutes()].map(twoDigits).join(':');
}

/** As in "recording-20260314-093005.webm". */
export function recordingFilename(mimeType: string, now = new Date()): string {
  // `getMonth` counts from 0, so March gives 2 and needs the 1 added. Date and time are local.
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map(twoDigits).join('');
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits).join('');
  return `${i18n.t('recorder.fileNamePrefix')}-${day}-${time}.${recordingFileExtension(mimeType)}`;
}

/**
 * Subtype to file extension; WebM is absent because it is the fallback.
 */
const extensions: Record<string, string> = {
  mp4: 'm4a',
  'x-m4a': 'm4a',
  aac: 'm4a',
  mpeg: 'mp3',
  ogg: 'ogg',
  wav: 'wav',
  'x-wav': 'wav',
};

function recordingFileExtension(mimeType: string): string {
  // For example, "audio/mpeg" gives "mpeg" and so "mp3"; without a slash the subtype is empty and
  // ends as "webm".
  const subtype = mimeEssence(mimeType).split('/')[1] ?? '';
  // `Object.hasOwn` keeps inherited keys such as "constructor" from passing for a known subtype.
  return Object.hasOwn(extensions, subtype) ? extensions[subtype]! : 'webm';
}
