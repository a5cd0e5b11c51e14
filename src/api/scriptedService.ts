// For tests: stands in for the service on a port of its own. Import the client's modules after it has started; they read
// the service's address when they load.
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, vi } from 'vitest';

export interface Received {
  method: string;
  url: URL;
  /** Parsed from JSON; undefined when the request brings something else, or nothing. */
  body: unknown;
  request: IncomingMessage;
}

export async function startScriptedService(
  answer: (received: Received, response: ServerResponse) => unknown,
): Promise<string> {
  const server = createServer(async (request, response) => {
    let body = '';
    for await (const chunk of request) body += chunk;
    const url = new URL(request.url!, 'http://test');
    const isJson = body && request.headers['content-type']?.includes('json');
    await answer(
      { method: request.method!, url, body: isJson ? JSON.parse(body) : undefined, request },
      response,
    );
  });
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  afterAll(() => {
    server.closeAllConnections();
    server.close();
  });
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  vi.stubGlobal('location', { origin, pathname: '/', search: '' });
  vi.stubGlobal('document', { documentElement: {} });
  return origin;
}
