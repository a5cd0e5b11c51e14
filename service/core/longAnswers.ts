// Long answers that many people read at once, as the minutes of a talk whose hall is still full: each is written and
// compressed once for every version of what it tells.
import type { FastifyReply, FastifyRequest } from 'fastify';
import { gzipSync } from 'node:zlib';
import { etagOfContent } from './etags';

export interface LongAnswer {
  text: string;
  gzip: Buffer;
  etag: string;
}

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
  if (!request.headers['accept-encoding']?.includes('gzip')) return reply.send(text);
  return reply.header('content-encoding', 'gzip').send(gzip);
}
