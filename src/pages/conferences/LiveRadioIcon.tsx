/** A broadcast mark; its waves go outwards. */
export function LiveRadioIcon({ size = 15 }: { size?: number }) {
  // The arcs lie on circles of radius 6 and 10 around the dot at 12,12, so a further wave must
  // share that centre. The strokes take the surrounding text colour.
  return (
    <svg
      className="pv-live-radio"
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      aria-hidden="true"
    >
      <circle cx="12" cy="12" r="2" />
      <path className="pv-live-radio__wave" d="M7.8 16.2a6 6 0 0 1 0-8.4M16.2 7.8a6 6 0 0 1 0 8.4" />
      <path
        className="pv-live-radio__wave pv-live-radio__wave--far"
        d="M4.9 19.1a10 10 0 0 1 0-14.2M19.1 4.9a10 10 0 0 1 0 14.2"
      />
    </svg>
  );
}
