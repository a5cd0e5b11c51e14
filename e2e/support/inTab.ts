// Runs in the tab of a test (api.spec.ts): the client's calls, and two longer tasks that its pages do with them.
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { otherCalls } from '../../src/api/operations';
import { request } from '../../src/api/request';
import { useAuthStore } from '../../src/core/auth/authStore';
import { followStream, giveUpAfterQuickRetries } from '../../src/core/live/follow';
import { openApiWebSocket, wsSubprotocols } from '../../src/core/live/openApiWebSocket';
import { randomId } from '../../src/core/util/random';
import { readJson } from '../../src/schema/codec';
import {
  CompleteDirectAssetUploadResponseSchema,
  InitiateDirectAssetUploadResponseSchema,
} from '../../src/schema/gen/parlevo/v1/asset_upload_pb';
import {
  StreamMomentRequestSchema,
  StreamMomentResponseSchema,
} from '../../src/schema/gen/parlevo/v1/moment_stream_pb';

export { api } from '../../src/core/http/api';

export async function sessionRestored(): Promise<void> {
  const isRestored = () => !useAuthStore.getState().bootstrapping;
  await new Promise<void>((resolve) => {
    if (isRestored()) resolve();
    else useAuthStore.subscribe(() => isRestored() && resolve());
  });
}

/** What was heard of a run, in its order, until it ended. */
export async function followRun(momentId: number): Promise<{ sequence: number; event: string }[]> {
  const heard: { sequence: number; event: string }[] = [];
  await followStream({
    name: 'moment stream',
    open: () => openApiWebSocket(`/ws/moments/${momentId}/stream`, wsSubprotocols.momentStream),
    request: (afterSequence) =>
      toBinary(StreamMomentRequestSchema, create(StreamMomentRequestSchema, { afterSequence })),
    decode: (message) => fromBinary(StreamMomentResponseSchema, message),
    sequenceOf: ({ sequence }) => sequence,
    handle({ sequence, event }) {
      heard.push({ sequence: Number(sequence), event: event.case ?? '' });
      return event.case === 'completed' || event.case === 'failed' ? true : undefined;
    },
    reconnect: giveUpAfterQuickRetries,
    signal: new AbortController().signal,
  });
  return heard;
}

/** Straight into the object store. Answers the number of the asset. */
export async function upload(file: File): Promise<number> {
  const content = await file.arrayBuffer();
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', content));
  const ticket = readJson(
    InitiateDirectAssetUploadResponseSchema,
    await request(otherCalls.initiateAssetUpload, {
      message: {
        filename: file.name,
        mimeType: file.type,
        sourceType: 'file',
        sizeBytes: file.size,
        sha256: Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join(''),
      },
      headers: { 'Idempotency-Key': randomId() },
    }),
  );
  const form = new FormData();
  for (const [name, value] of Object.entries(ticket.formFields)) form.append(name, value);
  form.append('file', file);
  const { ok, status } = await fetch(ticket.uploadUrl, { method: ticket.method, body: form });
  if (!ok) throw new Error(`The object store answered ${status}`);
  const { asset } = readJson(
    CompleteDirectAssetUploadResponseSchema,
    await request(otherCalls.completeAssetUpload, { path: { upload_id: ticket.uploadId }, body: {} }),
  );
  return Number(asset!.id);
}
