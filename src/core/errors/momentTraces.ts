// The trace id of the request that created a moment, for the moments that this browser created: the timeline and the
// moment's page show it to support.
import { readStoredJson, writeStoredJson } from '../util/storage';

interface MomentRequestTrace {
  momentId: number;
  traceId: string;
  /** Milliseconds since the Unix epoch. */
  capturedAt: number;
}

const storageKey = 'parlevo.moment-request-traces.v1';
const maxTraces = 1000;

/** Newest first; read once a page load. */
let traces: MomentRequestTrace[] | undefined;

function loadMomentRequestTraces(): MomentRequestTrace[] {
  if (!traces) {
    const stored = readStoredJson(storageKey);
    traces = Array.isArray(stored) ? stored.filter(isTrace) : [];
  }
  return traces;
}

export function rememberMomentRequestTrace(momentId: number, traceId: string): void {
  const trace = { momentId, traceId: traceId.trim().toLowerCase(), capturedAt: Date.now() };
  if (isTrace(trace)) save([trace, ...others(momentId)].slice(0, maxTraces));
}

export function forgetMomentRequestTrace(momentId: number): void {
  const kept = others(momentId);
  if (kept.length < loadMomentRequestTraces().length) save(kept);
}

/** The same moment, with `request_trace_id` when one is known. */
export function withMomentRequestTrace<Moment extends { id: number; request_trace_id?: string }>(
  moment: Moment,
): Moment {
  const trace = loadMomentRequestTraces().find(({ momentId }) => momentId === moment.id);
  return trace ? { ...moment, request_trace_id: trace.traceId } : moment;
}

function others(momentId: number): MomentRequestTrace[] {
  return loadMomentRequestTraces().filter((trace) => trace.momentId !== momentId);
}

function save(changed: MomentRequestTrace[]): void {
  traces = changed;
  writeStoredJson(storageKey, changed);
}

function isTrace(value: unknown): value is MomentRequestTrace {
  const { momentId, traceId, capturedAt } = (value ?? {}) as Partial<MomentRequestTrace>;
  return (
    Number.isSafeInteger(momentId) &&
    momentId! > 0 &&
    /^[0-9a-f]{32}$/i.test(String(traceId)) &&
    Number.isFinite(capturedAt)
  );
}
