/** 01, 02, … */
export function DemoNumber({ index }: { index: number }) {
  return <span className="memory-demo-number">{String(index + 1).padStart(2, '0')}</span>;
}
