// Where messages "by SMS" and "by e-mail" arrive: in the terminal, and on a page that only this machine can open.
import type { FastifyInstance } from 'fastify';
import { onlyThisMachine } from './thisMachine';
import { html, page } from './page';

export interface OutboxMessage {
  to: string;
  text: string;
  /** What the reader is after, apart from the text. */
  code?: string;
}

export interface Outbox {
  deliver(message: OutboxMessage): void;
}

const keptMessages = 100;

export function createOutbox(server: FastifyInstance, print: (line: string) => void): Outbox {
  const messages: (OutboxMessage & { at: string })[] = [];

  server.get('/outbox', { onRequest: onlyThisMachine }, (request, reply) => {
    reply.header('cache-control', 'no-store');
    if (request.headers.accept?.includes('application/json')) return messages;
    return page(
      reply,
      'Outbox',
      html`<h1>Outbox</h1>
        <p>Codes that Parlevo sends arrive here. Only this machine can open the page.</p>
        ${messages.length === 0 ? html`<p>Nothing has been sent since Parlevo started.</p>` : ''}
        <ul>
          ${messages.map(
            ({ to, text, code, at }) =>
              html`<li>
                <time>${at}</time>${to} ${code ? html`<code>${code}</code>` : html`<p>${text}</p>`}
              </li>`,
          )}
        </ul>`,
      { refreshSeconds: 5 },
    );
  });

  return {
    deliver(message) {
      messages.unshift({ ...message, at: new Date().toLocaleTimeString() });
      messages.length = Math.min(messages.length, keptMessages);
      print(`To ${message.to}: ${message.text}`);
    },
  };
}
