// "/downloads.json": which clients there are. It is written by hand at each release, so that every slip is named; the
// messages are for whoever wrote it, and stand in the console only.
import { parseUrl } from '../../../core/util/parseUrl';

const manifestPath = '/downloads.json';
const systems = ['macos', 'windows', 'linux'] as const;
export type DesktopSystem = (typeof systems)[number];

export interface Build {
  version: string;
  sizeBytes: number;
  sha256: string;
  url: string;
}

export interface DesktopBuild extends Build {
  os: DesktopSystem;
  arch: string;
}

export interface DownloadManifest {
  updatedAt: string;
  ios: { testflightUrl: string } | null;
  macos: { testflightUrl: string } | null;
  android: Build | null;
  desktop: DesktopBuild[];
}

/** The manifest can't be had at all; another failure means that it breaks a rule. */
export class DownloadManifestError extends Error {
  readonly kind = 'unavailable';
}

export async function loadDownloadManifest(): Promise<DownloadManifest> {
  const response = await fetch(manifestPath, { cache: 'no-store' }).catch(() => {
    throw new DownloadManifestError(`无法获取下载清单 ${manifestPath}`);
  });
  if (!response.ok) throw new DownloadManifestError(`下载清单返回 ${response.status}`);
  // A page in its place, as single-page hosts serve one for every missing file.
  const type = response.headers.get('content-type');
  if (!type?.includes('json'))
    throw new DownloadManifestError(
      `下载清单不是 JSON（content-type: ${type || '空'}），多半是 ${manifestPath} 没有部署`,
    );
  const content: unknown = await response.json().catch(() => {
    throw new DownloadManifestError('下载清单不是合法 JSON');
  });
  return parseDownloadManifest(content);
}

export function parseDownloadManifest(content: unknown): DownloadManifest {
  const manifest = fieldsOf(content, 'downloads.json');
  return {
    updatedAt: manifest('updated_at', matching(/^\d{4}-\d{2}-\d{2}$/, ' 必须是 YYYY-MM-DD')),
    ios: manifest('ios', orNull(readBeta)),
    macos: manifest('macos', orNull(readBeta)),
    android: manifest('android', orNull(readBuild)),
    desktop: manifest('desktop', (value, path) => {
      if (!Array.isArray(value)) throw new Error(`${path} 必须是数组`);
      return value.map((entry, index) => readDesktopBuild(entry, `${path}[${index}]`));
    }),
  };
}

/** Takes a value and where it stands, and returns it or says what is wrong with it. */
type Reader<Value> = (value: unknown, path: string) => Value;

function fieldsOf(value: unknown, path: string) {
  if (typeof value !== 'object' || value === null || Array.isArray(value))
    throw new Error(`${path} 必须是对象`);
  return <Value>(name: string, read: Reader<Value>): Value => {
    const fieldPath = path === 'downloads.json' ? name : `${path}.${name}`;
    if (!(name in value)) throw new Error(`${fieldPath} 缺失（还没开放请显式写 null）`);
    return read((value as Record<string, unknown>)[name], fieldPath);
  };
}

function orNull<Value>(read: Reader<Value>): Reader<Value | null> {
  return (value, path) => (value === null ? null : read(value, path));
}

const readText: Reader<string> = (value, path) => {
  const text = typeof value === 'string' ? value.trim() : '';
  if (!text) throw new Error(`${path} 必须是非空字符串`);
  return text;
};

function matching(pattern: RegExp, fault: string): Reader<string> {
  return (value, path) => {
    const text = readText(value, path);
    if (!pattern.test(text)) throw new Error(path + fault);
    return text;
  };
}

const readBeta: Reader<{ testflightUrl: string }> = (value, path) => ({
  testflightUrl: fieldsOf(value, path)('testflight_url', readHttps),
});

const readHttps: Reader<string> = (value, path) => {
  const text = readText(value, path);
  const url = parseUrl(text);
  if (!url) throw new Error(`${path} 不是合法 URL：${JSON.stringify(text)}`);
  if (url.protocol !== 'https:') throw new Error(`${path} 必须是 https 地址`);
  return url.href;
};

const readBuild: Reader<Build> = (value, path) => {
  const build = fieldsOf(value, path);
  return {
    version: build('version', readText),
    sizeBytes: build('size_bytes', (size, sizePath) => {
      if (!Number.isInteger(size) || (size as number) <= 0) throw new Error(`${sizePath} 必须是正整数`);
      return size as number;
    }),
    sha256: build('sha256', matching(/^[\da-f]{64}$/i, ' 必须是 64 位十六进制 sha256')).toLowerCase(),
    url: build('url', (address, urlPath) => {
      const text = readText(address, urlPath);
      if (text.startsWith('//')) throw new Error(`${urlPath} 不能以 // 开头（那是协议相对地址）`);
      return text.startsWith('/') ? text : readHttps(text, urlPath);
    }),
  };
};

const readDesktopBuild: Reader<DesktopBuild> = (value, path) => {
  const build = fieldsOf(value, path);
  return {
    os: build('os', (name, osPath) => {
      const text = readText(name, osPath);
      const system = systems.find((one) => one === text);
      if (!system)
        throw new Error(`${osPath} 必须是 ${systems.join(' / ')} 之一，实际是 ${JSON.stringify(text)}`);
      return system;
    }),
    arch: build('arch', readText),
    ...readBuild(value, path),
  };
};
