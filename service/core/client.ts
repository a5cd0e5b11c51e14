// Serves the built client: its files, and its one page at every address that a user can open in it.
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { etagOfContent } from './etags';
import { html, page } from './page';

const textTypes: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
};

/** Asked for and missing, these are no place in the client: a page in their stead would run as a broken script. */
const fileAddress =
  /^\/assets\/|\.(js|mjs|css|map|json|svg|txt|wasm|png|jpe?g|webp|gif|ico|woff2?|mp3|mp4|webm|webmanifest)$/;
/** The build puts a hash of the content into these names. */
const hashedAddress = /^\/assets\//;
const notTheClient = /^\/(api|objects|files|outbox|wechat|faults)(\/|$)/;

export const clientMissing = 'The client is not built yet. Build it with: npm run build';

interface TextFile {
  modifiedAt: number;
  plain: Buffer;
  br: Buffer;
  gzip: Buffer;
  etag: string;
}

export function isClientBuilt(folder: string): boolean {
  return isFile(path.join(folder, 'index.html'));
}

export function serveClient(server: FastifyInstance, folder: string): void {
  const textFiles = new Map<string, TextFile>();

  server.get('/*', async (request, reply) => {
    const address = addressOf(request);
    if (address === undefined || notTheClient.test(address)) return reply.callNotFound();
    const file = path.join(folder, address);
    // By its file name, too, the page comes with its policy.
    if (!/\.html$/i.test(address) && isFile(file)) {
      reply.header(
        'cache-control',
        hashedAddress.test(address) ? 'public, max-age=31536000, immutable' : 'no-cache',
      );
      if (!textTypes[path.extname(file)]) return reply.sendFile(address, folder, { cacheControl: false });
      return sendText(request, reply, file);
    }
    if (fileAddress.test(address)) return reply.callNotFound();
    return sendPage(request, reply);
  });

  async function sendPage(request: FastifyRequest, reply: FastifyReply) {
    const file = path.join(folder, 'index.html');
    if (!isClientBuilt(folder))
      return page(reply.status(503), 'Not built yet', html`<p>${clientMissing}</p>`);
    const { plain } = await readText(file);
    reply.header('cache-control', 'no-cache');
    reply.header('content-security-policy', contentPolicy(plain.toString('utf8'), request.host));
    return sendText(request, reply, file);
  }

  async function sendText(request: FastifyRequest, reply: FastifyReply, file: string) {
    const text = await readText(file);
    reply.header('etag', text.etag).header('vary', 'accept-encoding');
    if (request.headers['if-none-match'] === text.etag) return reply.status(304).send();
    const accepted = request.headers['accept-encoding'] ?? '';
    const encoding = (['br', 'gzip'] as const).find((one) => accepted.includes(one));
    if (encoding) reply.header('content-encoding', encoding);
    return reply.type(textTypes[path.extname(file)] ?? '').send(text[encoding ?? 'plain']);
  }

  /** Compressed once. A new build is noticed by the file's time. */
  async function readText(file: string): Promise<TextFile> {
    const modifiedAt = fs.statSync(file).mtimeMs;
    const known = textFiles.get(file);
    if (known?.modifiedAt === modifiedAt) return known;
    const plain = await fs.promises.readFile(file);
    const [br, gz] = await Promise.all([
      // The highest quality takes seconds for a large script and saves little more.
      promisify(brotliCompress)(plain, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }),
      promisify(gzip)(plain),
    ]);
    const text = { modifiedAt, plain, br, gzip: gz, etag: etagOfContent(plain) };
    textFiles.set(file, text);
    return text;
  }
}

/** An address that was cut in the middle of a letter can't be decoded. Its "%" then stand for themselves, and the client opens. */
export function decodableUrl({ url = '/' }: { url?: string }): string {
  const [address = ''] = url.split('?');
  try {
    decodeURIComponent(address);
    return url;
  } catch {
    return address.replaceAll('%', '%25') + url.slice(address.length);
  }
}

/** The decoded path, with "." and ".." resolved; nothing for one that no file of the client can have. */
function addressOf(request: FastifyRequest): string | undefined {
  try {
    const address = path.posix.normalize(decodeURIComponent(request.url.split('?')[0] ?? '/'));
    // Backslashes lead elsewhere on Windows; a leading dot marks what the build keeps for itself.
    return /[\\\0]|\/\./.test(address) ? undefined : address;
  } catch {
    return undefined;
  }
}

function isFile(file: string): boolean {
  try {
    return fs.statSync(file).isFile();
  } catch {
    // Also for names that no file can have.
    return false;
  }
}

/** The page may run its own files and the one script that it holds itself, and talk to this service only. */
function contentPolicy(markup: string, host: string): string {
  const inlineScripts = [...markup.matchAll(/<script(?![^>]*\ssrc=)[^>]*>([\s\S]*?)<\/script>/g)].map(
    ([, script = '']) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`,
  );
  return [
    `default-src 'self'`,
    // The MP3 encoder is WebAssembly.
    `script-src 'self' 'wasm-unsafe-eval' ${inlineScripts.join(' ')}`,
    `worker-src 'self' blob:`,
    // Views set styles of their own on single elements.
    `style-src 'self' 'unsafe-inline'`,
    `font-src 'self' data:`,
    `img-src 'self' data: blob: https:`,
    `media-src 'self' blob:`,
    // Some browsers don't count sockets among 'self'.
    `connect-src 'self' ws://${host} wss://${host} blob: data:`,
    `object-src 'none'`,
    `base-uri 'none'`,
    `form-action 'self'`,
    `frame-ancestors 'none'`,
  ].join('; ');
}
