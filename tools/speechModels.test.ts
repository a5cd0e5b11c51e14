import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import os from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installLanguage, installPackedModels } from './speechModels.mjs';

let folder: string;
let server: http.Server;
let origin: string;
let answer: http.RequestListener;
let requests: string[];
let said: () => string;

beforeEach(async () => {
  folder = fs.mkdtempSync(path.join(os.tmpdir(), 'parlevo-speech-test-'));
  requests = [];
  server = http.createServer((request, response) => {
    requests.push(`${request.url} ${request.headers.range ?? ''}`.trim());
    answer(request, response);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  said = () => log.mock.calls.flat().join('\n');
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  vi.useRealTimers();
  server.closeAllConnections();
  server.close();
  fs.rmSync(folder, { recursive: true, force: true });
});

test('only a missing or damaged file is fetched from the registry, and no other file takes its place', async () => {
  vi.stubEnv('npm_config_registry', origin);
  vi.stubEnv('npm_config_cache', path.join(folder, 'cache'));
  const models = ['voices', 'words'].map((name) => ({
    file: `${name}.onnx`,
    package: `${name}@1.0.0`,
    source: `${name}.onnx`,
    sha256: hash(name),
  }));
  const inModels = (name: string) => path.join(folder, 'models', name);
  const install = () => installPackedModels(path.join(folder, 'models'), models);
  let packed = (name: string) => name;
  answer = ({ url = '' }, response) => {
    const name = path.basename(url, '.tgz');
    if (url.endsWith('.tgz')) response.end(pack(`${name}.tgz`, { [`${name}.onnx`]: packed(name) }));
    else
      response.end(
        JSON.stringify({
          name,
          versions: { '1.0.0': { name, version: '1.0.0', dist: { tarball: `${origin}/${name}.tgz` } } },
        }),
      );
  };

  await install();
  expect(requests.sort()).toEqual(['/voices', '/voices.tgz', '/words', '/words.tgz']);
  requests = [];
  await install();
  expect(requests).toEqual([]);

  fs.writeFileSync(inModels('voices.onnx'), 'voi');
  packed = () => 'another';
  vi.stubEnv('npm_config_cache', path.join(folder, 'another-cache'));
  await install();
  expect(requests).toEqual(['/voices', '/voices.tgz']);
  expect(said()).toContain('(voices.onnx is not the file that was expected)');
  expect(fs.readdirSync(path.join(folder, 'models'))).toEqual(['words.onnx']);

  packed = (name) => name;
  vi.stubEnv('npm_config_cache', path.join(folder, 'third-cache'));
  await install();
  expect(fs.readFileSync(inModels('voices.onnx'), 'utf8')).toBe('voices');
});

test('a language whose download fails is not there, and a later start goes on with it', async () => {
  const files = {
    'encoder_model.ort': 'encoder',
    'decoder_model_merged.ort': 'decoder',
    'tokens.txt': 'tokens',
  };
  const archive = pack('model.tar.bz2', files);
  const chinese = {
    name: 'Chinese',
    address: `${origin}/model`,
    bytes: archive.length,
    sha256: hash(archive),
  };
  const install = () => installLanguage(path.join(folder, 'zh'), chinese);
  const half = archive.length >> 1;

  const failures: [string, http.RequestListener][] = [
    ['answers 404', (_, response) => response.writeHead(404).end()],
    ['is not the file that was expected', (_, response) => response.end('<html>Sign in</html>')],
    [
      'other side closed',
      (_, response) =>
        response
          .writeHead(206, { 'Content-Length': archive.length })
          .write(archive.subarray(0, half), () => response.destroy()),
    ],
  ];
  for (const [reason, failing] of failures) {
    answer = failing;
    await install();
    expect(said()).toContain(reason);
    expect(fs.existsSync(path.join(folder, 'zh'))).toBe(false);
  }

  fs.writeFileSync(path.join(folder, 'zh.tar.bz2'), archive.subarray(0, half));
  requests = [];
  answer = (_, response) => response.writeHead(206).end(archive.subarray(half));
  await install();
  expect(requests).toEqual([`/model bytes=${half}-`]);
  for (const [name, content] of Object.entries(files))
    expect(fs.readFileSync(path.join(folder, 'zh', name), 'utf8')).toBe(content);
  await install();
  expect(requests).toHaveLength(1);
});

test('a silent server is given up', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const asked = new Promise<void>((resolve) => (answer = () => resolve()));
  const installed = installLanguage(path.join(folder, 'zh'), {
    name: 'Chinese',
    address: origin,
    bytes: 1000,
    sha256: '',
  });
  await asked;
  vi.advanceTimersByTime(20_000);
  await installed;
  expect(said()).toContain('has sent nothing for 20 seconds');
});

function pack(name: string, files: Record<string, string>): Buffer {
  const packed = fs.mkdtempSync(path.join(folder, 'packed-'));
  fs.mkdirSync(path.join(packed, 'package'));
  fs.writeFileSync(path.join(packed, 'package', 'package.json'), '{}');
  for (const [file, content] of Object.entries(files))
    fs.writeFileSync(path.join(packed, 'package', file), content);
  execFileSync('tar', ['--auto-compress', '-cf', name, 'package'], { cwd: packed });
  return fs.readFileSync(path.join(packed, name));
}

function hash(content: string | Buffer): string {
  return createHash('sha256').update(content).digest('hex');
}
