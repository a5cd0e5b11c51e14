/** A turning ring in the colour of the text around it. */
export function Spinner({ size = 20, className = '' }: { size?: number; className?: string }) {
  return (
    <svg
      className={`pv-spinner ${className}`}
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={3}
      aria-hidden="true"
      focusable="false"
    >
      <circle cx="12" cy="12" r="9.5" opacity={0.25} />
      <path d="M12 2.5a9.5 9.5 0 0 1 9.5 9.5" opacity={0.75} strokeLinecap="round" />
    </svg>
  );
}
