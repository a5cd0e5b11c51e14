// Long answers go out compressed. What many people read at once, as the minutes of a talk whose hall is still full, is written
// and compressed once for every version of what it tells.
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { promisify } from 'node:util';
import { gzip as compress, gzipSync } from 'node:zlib';
import { etagOfContent } from './etags';

export interface LongAnswer {
  text: string;
  gzip: Buffer;
  etag: string;
}

/** Shorter ones fit into a few packets anyway. */
const leastCompressed = 4000;

/** Each may be the minutes of hours. */
const mostRemembered = 20;

/** Answers what was written for this version, or has it written. */
export function rememberAnswers(): (version: string, write: () => string) => LongAnswer {
  const remembered = new Map<string, LongAnswer>();
  return (version, write) => {
    const known = remembered.get(version);
    if (known) return known;
    const text = write();
    const answer = { text, gzip: gzipSync(text), etag: etagOfContent(text) };
    const [oldest = ''] = remembered.keys();
    if (remembered.size === mostRemembered) remembered.delete(oldest);
    remembered.set(version, answer);
    return answer;
  };
}

/** @param isPublic browsers may keep it, and are told in a word that it is still the same */
export function sendLongAnswer(
  request: FastifyRequest,
  reply: FastifyReply,
  { text, gzip, etag }: LongAnswer,
  isPublic = false,
): FastifyReply {
  reply.header('vary', 'accept-encoding');
  if (isPublic) {
    reply.header('cache-control', 'no-cache').header('etag', etag);
    if (request.headers['if-none-match'] === etag) return reply.status(304).send();
  }
  if (!readsGzip(request)) return reply.send(text);
  return reply.header('content-encoding', 'gzip').send(gzip);
}

/** Those that only one person reads are compressed on their way out. */
export function compressLongAnswers(server: FastifyInstance): void {
  server.addHook('onSend', async (request, reply, answer) => {
    if (typeof answer !== 'string' || answer.length < leastCompressed || !readsGzip(request)) return answer;
    reply.header('content-encoding', 'gzip').removeHeader('content-length');
    return promisify(compress)(answer);
  });
}

function readsGzip({ headers }: FastifyRequest): boolean {
  return headers['accept-encoding']?.includes('gzip') ?? false;
}
