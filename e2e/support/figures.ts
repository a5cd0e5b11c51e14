// What the benches answer: lines of one table.

export interface Figure {
  name: string;
  /** As it is printed. */
  measured: string;
  aim: string;
  /** Undefined for what has no aim. */
  isMet?: boolean;
}

export function percentile(values: readonly number[], percent: number): number {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.min(sorted.length - 1, Math.floor((sorted.length * percent) / 100))] ?? NaN;
}

export const median = (values: readonly number[]) => percentile(values, 50);

export function ms(value: number): string {
  return value < 10 ? `${value.toFixed(1)} ms` : `${Math.round(value)} ms`;
}

export function seconds(valueMs: number): string {
  return `${(valueMs / 1000).toFixed(1)} s`;
}

export function printFigure({ name, measured, aim, isMet }: Figure): void {
  const mark = isMet === undefined ? ' ' : isMet ? '✓' : '✗';
  console.log(`${mark} ${name.padEnd(50)} ${measured.padEnd(48)} ${aim}`);
}
