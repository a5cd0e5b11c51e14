import { randomId } from './random';

interface CreateKey {
  /** The idempotency key under which to send this content. */
  keyFor(content: unknown): string;
  /** After a success: the same content sent again is then meant to be a second item. */
  renew(): void;
}

/**
 * The idempotency key of a create form. Sending the same content again after a lost answer repeats the key, so nothing
 * is created twice; changed content takes a new key, or the service would answer with the item of the first attempt.
 */
export function createKey(): CreateKey {
  let sent: { content: string; key: string } | undefined;
  return {
    keyFor(content) {
      const text = JSON.stringify(content) ?? '';
      if (sent?.content !== text) sent = { content: text, key: randomId() };
      return sent.key;
    },
    renew() {
      sent = undefined;
    },
  };
}
