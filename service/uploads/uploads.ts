// Everything that clients upload: files as a whole, and recordings piece by piece.
import type { Asset, Assets } from '../moments/assets';
import type { Service } from '../pieces';
import { unfinishedLifeMs } from './announcement';
import { addAssetUploads } from './assetUploads';
import { addRecordingUploads } from './recordingUploads';

const lookEveryMs = 60 * 60 * 1000;

export function addUploads(service: Service, assets: Assets): void {
  const { database, objects, server } = service;
  const removeForgottenFiles = addAssetUploads(service, assets);
  const removeForgottenRecordings = addRecordingUploads(service, assets);
  const unused = database.prepare<[number], Asset>(
    `SELECT * FROM assets WHERE created_at < ?
       AND NOT EXISTS (SELECT 1 FROM moment_sources WHERE asset_id = assets.id)`,
  );

  /** Nobody can see, use or delete what has found its way into no moment. */
  const removeOld = database.transaction(() => {
    removeForgottenFiles();
    removeForgottenRecordings();
    for (const asset of unused.all(Date.now() - unfinishedLifeMs)) {
      assets.remove(asset);
      objects.remove(asset.objectKey);
    }
  });
  removeOld();
  const timer = setInterval(removeOld, lookEveryMs).unref();
  server.addHook('onClose', async () => clearInterval(timer));
}
