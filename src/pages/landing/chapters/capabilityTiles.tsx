import type { ReactElement } from 'react';

/** What else there is, each with its drawing on a square of 24. */
export const capabilityTiles = [
  {
    id: 'voiceprint',
    icon: (
      <path d="M12 3v18M8.5 7a7 7 0 0 0 0 10M5 4.5a11 11 0 0 0 0 15M15.5 7a7 7 0 0 1 0 10M19 4.5a11 11 0 0 1 0 15" />
    ),
  },
  { id: 'live', icon: <path d="M3 14v-4M6 17V7M9 14v-4M13 8h8M13 12h8M13 16h5" /> },
  { id: 'trace', icon: <path d="M4 5h16M4 10h9M20 14v1a4 4 0 0 1-4 4H6M9.5 15.5 6 19l3.5 3.5" /> },
  {
    id: 'resume',
    icon: (
      <>
        <path d="M2 16h5M17 16h5M7 16a5 5 0 0 1 10 0" />
        <circle cx="17" cy="16" r="1.6" fill="currentColor" />
      </>
    ),
  },
  {
    id: 'skins',
    icon: <path d="M12 3c4 4.6 6 7.7 6 10.7a6 6 0 0 1-12 0C6 10.7 8 7.6 12 3ZM9 14a3 3 0 0 0 2.4 2.9" />,
  },
  {
    id: 'lang',
    icon: (
      <>
        <circle cx="12" cy="12" r="9" />
        <path d="M3 12h18M12 3c5 5.4 5 12.6 0 18-5-5.4-5-12.6 0-18Z" />
      </>
    ),
  },
] as const satisfies { id: string; icon: ReactElement }[];
