// W3C Trace Context: finds a live channel again in the service's records.
import { randomHex } from '../util/random';

const traceIdPattern = /^(?!0{32})[0-9a-f]{32}$/;

export function newTraceId(): string {
  return randomHex(16);
}

/** The header's value in version 00, with a new parent id and the flag "sampled". */
export function toTraceparent(traceId: string): string {
  const id = traceId.trim().toLowerCase();
  if (!traceIdPattern.test(id)) throw new Error('Invalid W3C trace ID');
  return `00-${id}-${randomHex(8)}-01`;
}
