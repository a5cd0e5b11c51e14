// Reads the bodies of calls, but none that is nested as no message is: taking it apart would keep everybody else waiting.
import type { FastifyInstance } from 'fastify';
import { Failure } from './errors';

const deepest = 50;

export function readJsonBodies(server: FastifyInstance): void {
  const parse = server.getDefaultJsonParser('error', 'error');
  server.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) => {
    if (isNestedTooDeeply(String(body)))
      done(new Failure('invalid', 'REQUEST_INVALID', 'The request is nested too deeply.'));
    else void parse(request, String(body), done);
  });
}

function isNestedTooDeeply(json: string): boolean {
  let depth = 0;
  let isText = false;
  for (let at = 0; at < json.length; at += 1) {
    const mark = json[at];
    if (isText && mark === '\\') at += 1;
    else if (mark === '"') isText = !isText;
    else if (isText) continue;
    else if (mark === '{' || mark === '[') depth += 1;
    else if (mark === '}' || mark === ']') depth -= 1;
    if (depth > deepest) return true;
  }
  return false;
}
