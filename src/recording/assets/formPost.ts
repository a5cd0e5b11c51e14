// Posts one file straight into the object store, with the form that the service signed for just this file.
import { create as createHttpClient } from 'axios';
import { parseUrl } from '../../core/util/parseUrl';
import { isThisMachine } from '../../core/util/thisMachine';

export interface UploadTicket {
  uploadUrl: string;
  method: string;
  formFields: Record<string, string>;
}

/** Encrypted, or within this machine; never with a password in the address. */
export function isAllowedUploadUrl(address: string): boolean {
  const url = parseUrl(address);
  if (!url?.hostname || url.username || url.password) return false;
  return url.protocol === 'https:' || (url.protocol === 'http:' && isThisMachine(url.hostname));
}

export interface PostOptions {
  signal?: AbortSignal;
  /** For all of it. None for a file that may be long. */
  limitMs?: number;
  /** Of the file, from 0 to 1. */
  onProgress?(fraction: number): void;
}

/** Without the user's token: the form alone is what the store goes by. */
const storageHttp = createHttpClient({ validateStatus: () => true, responseType: 'text' });

/** The store's answer as a status; raises when there was none. */
export async function postForm(
  { uploadUrl, method, formFields }: UploadTicket,
  file: Blob,
  filename: string,
  { signal, limitMs, onProgress }: PostOptions = {},
): Promise<number> {
  const form = new FormData();
  for (const [name, value] of Object.entries(formFields)) form.append(name, value);
  // The store compares the part's type with the one that was signed, and reads nothing behind the file.
  const type = formFields['Content-Type'] ?? file.type;
  form.append('file', file.type === type ? file : new Blob([file], { type }), filename);
  const { status } = await storageHttp.request({
    url: uploadUrl,
    method,
    data: form,
    signal,
    timeout: limitMs,
    onUploadProgress: onProgress && (({ progress = 0 }) => onProgress(progress)),
  });
  return status;
}

/** 409: the store holds it already, and overwrites nothing. */
export function isStored(status: number): boolean {
  return (status >= 200 && status < 300) || status === 409;
}
