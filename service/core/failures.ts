// Whatever goes wrong with a call ends here: as a status, an error body, and a line for the operator if it is our fault.
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { writeJson } from '../../src/schema/codec';
import { ErrorSchema } from '../../src/schema/gen/common/v1/common_pb';
import { Failure, type ErrorKind } from './errors';
import { html, page } from './page';
import { clientLanguage, translated } from './translations';

export function answerFailures(server: FastifyInstance): void {
  server.addHook('onRequest', async (request, reply) => {
    reply.header('x-trace-id', request.id).header('x-content-type-options', 'nosniff');
  });
  server.setNotFoundHandler(() => {
    throw new Failure('notFound', 'NOT_FOUND', 'There is nothing at this address.');
  });
  server.setErrorHandler(answerFailure);
}

export function answerFailure(error: unknown, request: FastifyRequest, reply: FastifyReply): void {
  // The name of the call, not its address: that may hold a token or somebody's words.
  const { operation, url } = { operation: undefined, ...request.routeOptions.config };
  const failure = toFailure(
    error,
    `${operation ?? url} failed, trace ${request.id}`,
    request.socket.destroyed,
  );
  const body = failure.toMessage(request.id);
  const accepted = request.headers['accept-language'];
  const translation = translated(failure, accepted);
  body.message = translation ?? body.message;
  reply.status(failure.status).header('x-trace-id', request.id);
  // Whoever opens an address that has expired is no program.
  if (request.headers.accept?.startsWith('text/html')) {
    const language = translation ? clientLanguage(accepted ?? '') : 'en';
    page(reply, body.message, html`<h1>${body.message}</h1>`, { language });
    return;
  }
  void reply.type('application/json').send(JSON.stringify(writeJson(ErrorSchema, body)));
}

/** What to answer to whatever was raised. Whoever runs the service reads about faults that are not the caller's. */
export function toFailure(error: unknown, what: string, isCallerGone = false): Failure {
  if (isDiskFull(error)) {
    console.error(`${what}: the disk is full.`);
    return new Failure(
      'unavailable',
      'DISK_FULL',
      'There is no disk space left, so this was not saved. Free up some space, then try again.',
    );
  }
  const failure = error instanceof Failure ? error : fromOthers(error);
  // A client that went away in the middle of a call is no fault of the service.
  if (failure.kind === 'internal' && !isCallerGone) console.error(`${what}:`, error);
  return failure;
}

function isDiskFull(error: unknown): boolean {
  const { code } = (error ?? {}) as { code?: unknown };
  return code === 'SQLITE_FULL' || code === 'ENOSPC' || code === 'EDQUOT';
}

/** What the web server refuses by itself (bodies that are too large, no JSON, of a wrong type), and all that nobody foresaw. */
function fromOthers(error: unknown): Failure {
  const { statusCode = 500, message = '' } = error as { statusCode?: number; message?: string };
  // The schema has ids that no row can have; the database refuses even to look for them.
  if (error instanceof RangeError && message.includes('bigint is too big'))
    return new Failure('notFound', 'NOT_FOUND', 'There is nothing with this number.');
  const kinds: Record<number, ErrorKind> = { 413: 'tooLarge', 415: 'unsupportedType' };
  if (statusCode >= 400 && statusCode < 500)
    return new Failure(kinds[statusCode] ?? 'invalid', 'REQUEST_INVALID', message);
  return new Failure('internal', 'INTERNAL_ERROR', 'Something went wrong in the service. Please try again.');
}
