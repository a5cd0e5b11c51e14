export function clamp(value: number, low: number, high: number): number {
  return Math.min(high, Math.max(low, value));
}

/** From `from` at 0 to `to` at 1. */
export function mix(from: number, to: number, share: number): number {
  return from + (to - from) * share;
}

/** What stands behind the point; for negative numbers too, so that it never runs backwards. */
export function fraction(value: number): number {
  return value - Math.floor(value);
}

/** 0 up to `low`, 1 from `high` on, and between them a curve without a corner. */
export function smoothStep(low: number, high: number, value: number): number {
  const share = clamp((value - low) / (high - low), 0, 1);
  return share * share * (3 - 2 * share);
}

/** "05" for 5. */
export function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}

export function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
