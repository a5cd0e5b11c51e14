// Files that clients post straight into the object store: a ticket, the file, a word that it is there.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { randomUUID } from 'node:crypto';
import * as schema from '../../src/schema/gen/parlevo/v1/asset_upload_pb';
import { SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { Failure } from '../core/errors';
import type { Asset, Assets } from '../moments/assets';
import type { Service } from '../pieces';
import { isDigest, mimeTypeOr, unfinishedLifeMs } from './announcement';

/**
 * One announced file. While assetId is null the upload is unfinished and may be aborted or swept
 * away; afterwards its object belongs to the asset.
 */
interface AssetUpload {
  id: string;
  userId: number;
  idempotencyKey: string;
  filename: string;
  mimeType: string;
  type: SourceType;
  sizeBytes: number;
  sha256: string;
  durationSec: number;
  assetId: number | null;
  createdAt: number;
}

/** These calls name the kinds of files by words of their own. */
const typesByWord = new Map([
  ['audio', SourceType.AUDIO],
  ['image', SourceType.IMAGE],
  ['pdf', SourceType.PDF],
  ['file', SourceType.FILE],
]);

/** Answers the function that removes what nobody ended. */
export function addAssetUploads({ database, objects, routes }: Service, assets: Assets): () => void {
  // The unique pair lets two users have the same key without meeting. Deleting an asset takes its
  // upload row along. The last index covers unfinished rows only, which are what the sweep looks
  // for.
  database.tables('asset uploads', [
    `CREATE TABLE asset_uploads (
       id TEXT PRIMARY KEY,
       user_id INTEGER NOT NULL REFERENCES users (id),
       idempotency_key TEXT NOT NULL,
       filename TEXT NOT NULL,
       mime_type TEXT NOT NULL,
       type INTEGER NOT NULL,
       size_bytes INTEGER NOT NULL,
       sha256 TEXT NOT NULL,
       duration_sec INTEGER NOT NULL,
       asset_id INTEGER REFERENCES assets (id) ON DELETE CASCADE,
       created_at INTEGER NOT NULL,
       UNIQUE (user_id, idempotency_key)
     ) STRICT;
     CREATE INDEX asset_uploads_by_asset ON asset_uploads (asset_id);
     CREATE INDEX asset_uploads_unfinished ON asset_uploads (created_at) WHERE asset_id IS NULL`,
  ]);
  // Asks for the owner too, so the upload of another user looks like one that doesn't exist.
  const byId = database.prepare<[string, number], AssetUpload>(
    'SELECT * FROM asset_uploads WHERE id = ? AND user_id = ?',
  );
  const byKey = database.prepare<[number, string], AssetUpload>(
    'SELECT * FROM asset_uploads WHERE user_id = ? AND idempotency_key = ?',
  );
  const insert = database.prepare(
    `INSERT INTO asset_uploads VALUES (@id, @userId, @idempotencyKey, @filename, @mimeType, @type, @sizeBytes,
       @sha256, @durationSec, @assetId, @createdAt)`,
  );
  const setAsset = database.prepare('UPDATE asset_uploads SET asset_id = ? WHERE id = ?');
  const remove = database.prepare('DELETE FROM asset_uploads WHERE id = ?');
  const forgotten = database.prepare<[number], AssetUpload>(
    'SELECT * FROM asset_uploads WHERE asset_id IS NULL AND created_at < ?',
  );

  // The one place that derives the object's name from the upload. The ticket, the check for
  // arrival and the removal must all agree on it, and the finished asset keeps it.
  const objectKeyOf = ({ id }: AssetUpload) => `assets/${id}`;

  // Only for uploads without an asset: after completion the same object is the asset's own file,
  // and removing it would leave the asset empty.
  function giveUp(upload: AssetUpload): void {
    remove.run(upload.id);
    objects.remove(objectKeyOf(upload));
  }

  function removeForgotten(): void {
    // With a life of 30 days, an unfinished upload begun 31 days ago goes and one begun 29 days
    // ago stays. A finished one is never selected, however old.
    for (const upload of forgotten.all(Date.now() - unfinishedLifeMs)) giveUp(upload);
  }

  function requireUpload(id: string, userId: number): AssetUpload {
    const upload = byId.get(id, userId);
    if (!upload)
      throw new Failure('notFound', 'MOMENT_ASSET_UPLOAD_NOT_FOUND', 'This upload does not exist.');
    return upload;
  }

  routes.route(
    'POST /moment-assets/uploads:initiate',
    {
      request: schema.InitiateDirectAssetUploadRequestSchema,
      response: schema.InitiateDirectAssetUploadResponseSchema,
    },
    ({ request, caller: { userId }, idempotencyKey, origin }) => {
      // Comes before the key is looked up, so a key whose upload has run out begins a new one
      // instead of finding the old.
      removeForgotten();
      const type = typesByWord.get(request.sourceType);
      if (!type || request.sizeBytes === 0 || !isDigest(request.sha256))
        throw new Failure(
          'invalid',
          'MOMENT_ASSET_UPLOAD_INVALID',
          'An upload needs a kind, a size above 0 and a SHA-256 digest.',
        );
      // A draft that is stored only when the key is new. Without a key from the client a random
      // one fills the column, so such requests never count as repeats of each other.
      const announced: AssetUpload = {
        id: randomUUID(),
        userId,
        idempotencyKey: idempotencyKey || randomUUID(),
        filename: request.filename || 'upload.bin',
        mimeType: mimeTypeOr(request.mimeType, 'application/octet-stream'),
        type,
        sizeBytes: request.sizeBytes,
        sha256: request.sha256.toLowerCase(),
        durationSec: Math.max(request.durationSec, 0),
        assetId: null,
        createdAt: Date.now(),
      };
      const known = byKey.get(userId, announced.idempotencyKey);
      // Compares the cleaned values: the digest in lower case, the type after mimeTypeOr. A repeat
      // that writes the same digest in capitals still matches. Other differences, such as the
      // filename, are ignored and the first announcement stands.
      if (known && (known.sha256 !== announced.sha256 || known.mimeType !== announced.mimeType))
        throw new Failure('conflict', 'IDEMPOTENCY_CONFLICT', 'This key belongs to another file.');
      // A client that lost the first answer repeats the request with its key and gets the same
      // uploadId, without a second row.
      const upload = known ?? announced;
      if (!known) insert.run(upload);
      // Taken from the stored upload, not from the request, so a repeat gets a ticket for the size
      // that was first announced.
      const { mimeType: contentType, sizeBytes, sha256 } = upload;
      const ticket = objects.ticket({ key: objectKeyOf(upload), contentType, sizeBytes, sha256 }, origin);
      // The timestamp has to come after the spread, because it replaces the ticket's own expiresAt
      // in milliseconds.
      return { uploadId: upload.id, ...ticket, expiresAt: timestampFromMs(ticket.expiresAt) };
    },
  );

  routes.route(
    'POST /moment-assets/uploads/{upload_id}:complete',
    {
      request: schema.CompleteDirectAssetUploadRequestSchema,
      response: schema.CompleteDirectAssetUploadResponseSchema,
    },
    ({ request, caller }) => {
      const upload = requireUpload(request.uploadId, caller.userId);
      // Completing twice answers the same asset. Without this, a repeated call would add a second
      // asset for one object.
      const known = upload.assetId === null ? undefined : assets.find(upload.assetId);
      if (known) return { asset: toMessage(known, assets) };
      // The store took nothing but the file that was announced, so its size and digest are right.
      if (!objects.find(objectKeyOf(upload)))
        throw new Failure('notFound', 'MOMENT_ASSET_OBJECT_NOT_FOUND', 'The file has not arrived.');
      // The asset is described by what was announced and stored; the client can't change it at
      // this point.
      const { userId, filename, mimeType, type, sizeBytes, durationSec } = upload;
      const objectKey = objectKeyOf(upload);
      const asset = assets.add({ userId, objectKey, filename, mimeType, type, sizeBytes, durationSec });
      // Takes the upload out of reach of the sweep and of abort. Without it, the asset's file
      // would be removed once the 30 days are over.
      setAsset.run(asset.id, upload.id);
      return { asset: toMessage(asset, assets) };
    },
  );

  routes.route(
    'POST /moment-assets/uploads/{upload_id}:abort',
    {
      request: schema.AbortDirectAssetUploadRequestSchema,
      response: schema.AbortDirectAssetUploadResponseSchema,
    },
    ({ request, caller }) => {
      const upload = requireUpload(request.uploadId, caller.userId);
      // A finished upload is not undone: the answer is false and the asset stays.
      const aborted = upload.assetId === null;
      if (aborted) giveUp(upload);
      return { aborted };
    },
  );

  // New uploads already trigger the sweep; handing it out lets the caller also run it when none
  // are begun.
  return removeForgotten;
}

/**
 * Finds the word for the kind by searching typesByWord backwards, so each type in that map should
 * have one word only. A type missing there leaves sourceType undefined.
 */
function toMessage(
  asset: Asset,
  assets: Assets,
): MessageInitShape<typeof schema.DirectUploadedMomentAssetSchema> {
  return {
    id: BigInt(asset.id),
    uri: assets.uriOf(asset),
    filename: asset.filename,
    mimeType: asset.mimeType,
    sizeBytes: asset.sizeBytes,
    sourceType: [...typesByWord].find(([, type]) => type === asset.type)?.[0],
    parseStatus: 'completed',
    createdAt: timestampFromMs(asset.createdAt),
    durationSec: asset.durationSec,
  };
}
