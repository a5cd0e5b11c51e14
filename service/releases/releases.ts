// Releases of the distributed clients. Whoever runs the service puts a file into <data>/releases/<platform>/<version>/.
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { pipeline } from 'node:stream/promises';
import {
  GetLatestAppReleaseRequestSchema,
  GetLatestAppReleaseResponseSchema,
} from '../../src/schema/gen/parlevo/v1/release_pb';
import { Failure } from '../core/errors';
import { apiBasePath } from '../core/routes';
import type { Service } from '../pieces';

const checksumEnd = '.sha256';

export function addReleases({ routes, server, settings }: Service): void {
  const folder = path.join(settings.dataFolder, 'releases');

  /** The versions of a platform, or the files of a version. Names that could lead out of the folder have none. */
  function namesIn(platform: string, version?: string): string[] {
    if (!/^[\w-]+$/.test(platform) || (version !== undefined && !isVersion(version))) return [];
    const wanted = path.join(folder, platform, version ?? '');
    return fs.existsSync(wanted) ? fs.readdirSync(wanted).filter((name) => !name.startsWith('.')) : [];
  }

  routes.route(
    'GET /app/releases/latest',
    {
      request: GetLatestAppReleaseRequestSchema,
      response: GetLatestAppReleaseResponseSchema,
      for: 'anyone',
    },
    ({ request: { platform } }) => {
      const version = namesIn(platform).filter(isVersion).sort(compareVersions).at(-1);
      const file = version && namesIn(platform, version)[0];
      if (!file) return { platform };
      const url = `${apiBasePath}/app/releases/files/${platform}/${version}/${encodeURIComponent(file)}`;
      return { platform, version, url };
    },
  );

  server.get(`${apiBasePath}/app/releases/files/:platform/:version/:file`, async (request, reply) => {
    const { platform, version, file } = request.params as Record<'platform' | 'version' | 'file', string>;
    const releaseFolder = path.join(folder, platform, version);
    const files = namesIn(platform, version);
    if (files.includes(file)) {
      reply.header('content-disposition', 'attachment');
      return reply.sendFile(file, releaseFolder);
    }
    const summed = file.endsWith(checksumEnd) ? file.slice(0, -checksumEnd.length) : '';
    if (!files.includes(summed))
      throw new Failure('notFound', 'RELEASE_NOT_FOUND', 'This release does not exist.');
    const hash = createHash('sha256');
    await pipeline(fs.createReadStream(path.join(releaseFolder, summed)), hash);
    return reply.type('text/plain').send(`${hash.digest('hex')}  ${summed}\n`);
  });
}

function isVersion(text: string): boolean {
  return /^\d+(\.\d+)*$/.test(text);
}

function compareVersions(one: string, other: string): number {
  return one.localeCompare(other, 'en', { numeric: true });
}
