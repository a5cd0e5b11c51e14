/** A row of bars that dance while `active`. */
export function Waveform({
  active,
  bars = 32,
  className = '',
}: {
  active: boolean;
  bars?: number;
  className?: string;
}) {
  return (
    <div className={`pv-wave ${active ? 'on' : ''} ${className}`} aria-hidden="true">
      {Array.from({ length: bars }, (_, index) => (
        <i key={index} style={{ animationDelay: `${(index * secondsBetweenBars).toFixed(2)}s` }} />
      ))}
    </div>
  );
}

const secondsBetweenBars = 0.05;
