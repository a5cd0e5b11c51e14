// For tests: uploads a file as a client does.
import { createHash, randomUUID } from 'node:crypto';
import type { ServiceClient } from '../testing';

/** As it comes in an answer. */
export interface JsonTicket {
  uploadUrl: string;
  /**
   * Sent back unchanged as fields of the form, ahead of the file.
   */
  formFields: Record<string, string>;
}

export interface TestFile {
  content: Uint8Array<ArrayBuffer>;
  filename: string;
  mimeType: string;
  kind: 'audio' | 'image' | 'pdf' | 'file';
  durationSec?: number;
}

/**
 * Lower-case hex, the form in which the service keeps digests.
 */
export function digestOf(content: Uint8Array): string {
  return createHash('sha256').update(content).digest('hex');
}

/** Answers the status of the object store. */
export async function postForm(
  { uploadUrl, formFields }: JsonTicket,
  content: Uint8Array<ArrayBuffer>,
): Promise<number> {
  const form = new FormData();
  for (const [name, value] of Object.entries(formFields)) form.append(name, value);
  // The part takes its type from the ticket's own fields. No content type is set for the request
  // itself, because fetch has to write the multipart boundary into it.
  form.append('file', new Blob([content], { type: formFields['Content-Type'] }), 'file');
  return (await fetch(uploadUrl, { method: 'POST', body: form })).status;
}

/** Answers the asset. */
export async function uploadFile(
  client: ServiceClient,
  accessToken: string,
  { content, filename, mimeType, kind, durationSec }: TestFile,
) {
  // Requests use snake_case names, while the answers read below are in camelCase. The random key
  // makes each call a new upload, even for the same file.
  const announcement = {
    filename,
    mime_type: mimeType,
    source_type: kind,
    size_bytes: content.length,
    duration_sec: durationSec,
    sha256: digestOf(content),
    idempotency_key: randomUUID(),
  };
  const ticket = await client.call('POST /moment-assets/uploads:initiate', announcement, accessToken);
  // The status is not looked at here: sound or images that were refused show up below, where no
  // asset comes back and the answer is put into the error.
  await postForm(ticket.body, content);
  const { uploadId } = ticket.body;
  const done = await client.call(`POST /moment-assets/uploads/${uploadId}:complete`, {}, accessToken);
  if (!done.body.asset) throw new Error(`${filename} was not uploaded: ${JSON.stringify(done.body)}`);
  return done.body.asset;
}
