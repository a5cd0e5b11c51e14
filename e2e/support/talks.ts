// Moments that hold words and minutes at once: nobody has to speak, nor wait until the service has listened.
import { randomId } from '../../src/core/util/random';
import { SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import type { Talk } from '../../service/demo/content/script';
import { createMomentWriter } from '../../service/demo/momentWriter';
import type { RunningService } from '../../service/service';
import type { Asset } from '../../service/moments/assets';
import type { Account } from './service';

interface StoredFile {
  name: string;
  mimeType: string;
  type: SourceType;
  content: Uint8Array;
  durationSec?: number;
}

/** A file of the account, for a moment that is yet to be made. */
export async function storeFile(service: RunningService, userId: number, file: StoredFile): Promise<Asset> {
  const { name: filename, mimeType, type, content, durationSec = 0 } = file;
  const objectKey = `files/${randomId()}`;
  const { sizeBytes } = await service.objects.write(objectKey, mimeType, content);
  const { assets } = service.areas.moments;
  return assets.add({ userId, objectKey, filename, mimeType, sizeBytes, type, durationSec });
}

export function userIdOf({ users }: RunningService, { email }: Account): number {
  return users.find({ provider: 'email', identifier: email })!.id;
}

/** Answers the number of the moment. Without `sound` nothing can be heard of it. */
export async function recordTalk(
  service: RunningService,
  account: Account,
  title: string,
  talk: Talk,
  sound: Uint8Array = Uint8Array.of(1),
): Promise<number> {
  const userId = userIdOf(service, account);
  const recording = await storeFile(service, userId, {
    name: 'talk.wav',
    mimeType: 'audio/wav',
    type: SourceType.AUDIO,
    content: sound,
    durationSec: Math.round(talk.durationMs / 1000),
  });
  const write = createMomentWriter(service, userId);
  const id = write.talk({ title, occurredAt: new Date(), talk }, recording);
  await write.finish();
  return id;
}
