/** Node 20 must not be asked for `AbortSignal.any([signal, AbortSignal.timeout(ms)])`: its collector takes the time limit away. */
export async function within<Answer>(
  ms: number,
  signal: AbortSignal,
  work: (limit: AbortSignal) => Promise<Answer>,
): Promise<Answer> {
  const late = new AbortController();
  const timer = setTimeout(
    () => late.abort(new DOMException('It took too long', 'TimeoutError')),
    ms,
  ).unref();
  try {
    return await work(AbortSignal.any([signal, late.signal]));
  } finally {
    clearTimeout(timer);
  }
}
