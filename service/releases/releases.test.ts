import { createHash } from 'node:crypto';
import fs from 'node:fs';
import http from 'node:http';
import path from 'node:path';
import { expect, test } from 'vitest';
import { startTestService } from '../testing';

test('the newest release is named, served and summed; without one the answer is empty', async () => {
  const service = await startTestService();
  await service.objects.write('secret', 'text/plain', Buffer.from('said in a meeting'));
  const latest = async (platform: string) =>
    (await service.call(`GET /app/releases/latest?platform=${platform}`)).body;
  expect(await latest('android')).toEqual({ platform: 'android' });
  expect(await latest('../../etc')).toEqual({ platform: '../../etc' });

  for (const version of ['0.9.0', '0.10.0']) {
    const folder = path.join(service.settings.dataFolder, 'releases', 'android-webbundle', version);
    fs.mkdirSync(folder, { recursive: true });
    fs.writeFileSync(path.join(folder, 'parlevo.zip'), `bundle ${version}`);
  }
  const { version, url } = await latest('android-webbundle');
  expect(version).toBe('0.10.0');
  const bundle = await (await fetch(service.origin + url)).text();
  expect(bundle).toBe('bundle 0.10.0');
  const sum = await (await fetch(`${service.origin + url}.sha256`)).text();
  expect(sum.split(/\s/)[0]).toBe(createHash('sha256').update(bundle).digest('hex'));
  for (const address of [
    'android-webbundle/0.10.0/gone.zip',
    '%2e%2e/%2e%2e/package.json',
    '%2e%2e/objects/secret',
  ])
    expect(await statusOf(service.origin, `/api/v1/app/releases/files/${address}`)).toBe(404);
  await service.close();
});

/** Sends the path as it stands; `fetch` would resolve the dots. */
function statusOf(origin: string, path: string): Promise<number | undefined> {
  return new Promise((resolve) => http.get(origin, { path }, ({ statusCode }) => resolve(statusCode)));
}
