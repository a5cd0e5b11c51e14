/** Holds the place of what is still loading, so that the page doesn't jump; its size comes from `className`. */
export function Skeleton({ className = '' }: { className?: string }) {
  return <div className={`pv-skeleton ${className}`} aria-hidden="true" />;
}
