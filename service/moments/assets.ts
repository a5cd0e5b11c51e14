// Assets: the files that users uploaded, and the addresses under which they can be fetched for a while.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs, type Timestamp } from '@bufbuild/protobuf/wkt';
import {
  AssetParseStatus,
  type MomentAssetSchema,
  type SourceType,
} from '../../src/schema/gen/parlevo/v1/moment_pb';
import { Failure } from '../core/errors';
import type { Call } from '../core/routes';
import type { Service } from '../pieces';

export interface Asset {
  id: number;
  userId: number;
  /** Where the file lies: `objects.fileOf(asset.objectKey)`. */
  objectKey: string;
  filename: string;
  mimeType: string;
  sizeBytes: number;
  type: SourceType;
  /** 0 when unknown. */
  durationSec: number;
  /** Milliseconds since the epoch. */
  createdAt: number;
}

export interface AssetDownload {
  asset: MessageInitShape<typeof MomentAssetSchema>;
  downloadUrl: string;
  expiresAt: Timestamp;
}

export interface Assets {
  /** The object must be stored by then. */
  add(asset: Omit<Asset, 'id' | 'createdAt'>): Asset;
  find(id: number): Asset | undefined;
  /** Raises "notFound" for an asset that is somebody else's or nobody's. */
  require(id: number | bigint, userId: number): Asset;
  /** Its file is up to the caller. */
  remove(asset: Asset): void;
  uriOf(asset: Asset): string;
  toMessage(asset: Asset): MessageInitShape<typeof MomentAssetSchema>;
  /** With an address that needs no token, for as long as the caller's session goes on. */
  download(asset: Asset, call: Pick<Call<unknown>, 'caller' | 'origin'>): AssetDownload;
}

/** Longer than any recording: a player keeps the address that it began with. */
const addressLifeMs = 12 * 60 * 60 * 1000;

export function createAssets({ database, objects }: Service): Assets {
  database.tables('assets', [
    `CREATE TABLE assets (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       user_id INTEGER NOT NULL REFERENCES users (id),
       object_key TEXT NOT NULL UNIQUE,
       filename TEXT NOT NULL,
       mime_type TEXT NOT NULL,
       size_bytes INTEGER NOT NULL,
       type INTEGER NOT NULL,
       duration_sec INTEGER NOT NULL,
       created_at INTEGER NOT NULL
     ) STRICT`,
  ]);
  const find = database.prepare<[number | bigint], Asset>('SELECT * FROM assets WHERE id = ?');
  const insert = database.prepare(
    `INSERT INTO assets (user_id, object_key, filename, mime_type, size_bytes, type, duration_sec, created_at)
     VALUES (@userId, @objectKey, @filename, @mimeType, @sizeBytes, @type, @durationSec, @createdAt)`,
  );
  const remove = database.prepare('DELETE FROM assets WHERE id = ?');

  const assets: Assets = {
    add(asset) {
      const createdAt = Date.now();
      const { lastInsertRowid } = insert.run({ ...asset, createdAt });
      return { ...asset, id: Number(lastInsertRowid), createdAt };
    },
    find: (id) => find.get(id),
    require(id, userId) {
      const asset = find.get(id);
      if (asset?.userId !== userId)
        throw new Failure('notFound', 'MOMENT_ASSET_NOT_FOUND', 'This file does not exist.');
      return asset;
    },
    remove: (asset) => void remove.run(asset.id),
    uriOf: ({ objectKey }) => `parlevo:${objectKey}`,
    toMessage: (asset) => ({
      id: BigInt(asset.id),
      uri: assets.uriOf(asset),
      filename: asset.filename,
      mimeType: asset.mimeType,
      sizeBytes: BigInt(asset.sizeBytes),
      sourceType: asset.type,
      parseStatus: AssetParseStatus.COMPLETED,
      createdAt: timestampFromMs(asset.createdAt),
      durationSec: asset.durationSec,
    }),
    download(asset, { caller: { sessionId }, origin }) {
      // The same address for hours: a player that reads its moment again goes on playing.
      const expiresAt = (Math.floor(Date.now() / addressLifeMs) + 2) * addressLifeMs;
      const { objectKey, filename } = asset;
      return {
        asset: assets.toMessage(asset),
        downloadUrl: objects.address(objectKey, { origin, filename, reader: { sessionId, expiresAt } }),
        expiresAt: timestampFromMs(expiresAt),
      };
    },
  };
  return assets;
}
