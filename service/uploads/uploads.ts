// Everything that clients upload: files as a whole, and recordings piece by piece.
import type { Assets } from '../moments/assets';
import type { Service } from '../pieces';
import { addAssetUploads } from './assetUploads';
import { addRecordingUploads } from './recordingUploads';

export function addUploads(service: Service, assets: Assets): void {
  addAssetUploads(service, assets);
  addRecordingUploads(service, assets);
}
