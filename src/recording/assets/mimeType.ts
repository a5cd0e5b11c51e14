// What kind of file this is, for the service, where the browser doesn't say.
import type { AssetKind } from './uploadOptions';

const typesByExtension: Record<string, string> = {
  aac: 'audio/aac',
  caf: 'audio/x-caf',
  flac: 'audio/flac',
  m4a: 'audio/mp4',
  mp3: 'audio/mpeg',
  oga: 'audio/ogg',
  ogg: 'audio/ogg',
  opus: 'audio/ogg',
  wav: 'audio/wav',
  mov: 'video/quicktime',
  mp4: 'video/mp4',
  mpeg: 'video/mpeg',
  webm: 'video/webm',
  gif: 'image/gif',
  heic: 'image/heic',
  heif: 'image/heif',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
  pdf: 'application/pdf',
  txt: 'text/plain',
  md: 'text/markdown',
  markdown: 'text/markdown',
};

const unknownType = 'application/octet-stream';

/** The type before its parameters: "audio/webm" of "audio/webm;codecs=opus". */
export function mimeEssence(type: string): string {
  return type.split(';', 1)[0]!.trim().toLowerCase();
}

export function guessMimeType(filename: string, declaredType: string, kind: AssetKind): string {
  const declared = declaredType.trim();
  if (declared && mimeEssence(declared) !== unknownType) return declared;
  const extension = filename.split('.').at(-1)!.toLowerCase();
  if (Object.hasOwn(typesByExtension, extension)) return typesByExtension[extension]!;
  return kind === 'image' || kind === 'audio' ? `${kind}/unknown` : unknownType;
}
