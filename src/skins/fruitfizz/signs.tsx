// Small signs with round ends, on a grid of 24.
import { outlines } from '../kit/outlines';

const signs = outlines('round');

export const momentSigns = {
  conversation: (
    <>
      <path d="M6.5 3.5h8a3 3 0 0 1 3 3v4a3 3 0 0 1-3 3h-4L7 16.5v-3h-.5a3 3 0 0 1-3-3v-4a3 3 0 0 1 3-3Z" />
      <path d="M20.5 10.5v4.5a3 3 0 0 1-3 3v3L14 18h-1.5" strokeWidth="1.4" opacity="0.75" />
    </>
  ),
  note: signs.note,
  image: (
    <>
      {signs.picture}
      <circle cx="15.8" cy="8.8" r="1.3" fill="currentColor" stroke="none" />
    </>
  ),
  file: signs.page,
  link: signs.chain,
  feed: (
    <>
      <circle cx="18.5" cy="5.5" r="1.8" />
      <circle cx="13" cy="10.5" r="2.8" />
      <circle cx="7.2" cy="17" r="3.9" />
    </>
  ),
  reflection: (
    <>
      <circle cx="12" cy="12" r="8.5" />
      <path d="M12 6v12M6 12h12M7.8 7.8l8.4 8.4M16.2 7.8l-8.4 8.4" opacity="0.7" strokeWidth="1.4" />
    </>
  ),
};

export const summarySigns = {
  todo: signs.check,
  decisions: (
    <>
      <circle cx="12" cy="12" r="8.5" />
      <path d="m8.3 12.4 2.7 2.7 4.9-5.7" />
    </>
  ),
  meeting_overview: (
    <>
      <rect x="4" y="4" width="16" height="16" rx="5" />
      <path d="M8.5 10h7M8.5 14h4.5" strokeWidth="1.5" />
    </>
  ),
  questions: signs.question,
  knowledge_points: (
    <>
      <path d="M3.5 11h17l-1.6 6.8a3 3 0 0 1-2.9 2.2H8a3 3 0 0 1-2.9-2.2Z" />
      <path d="M7.5 11 10.5 4.5M16.5 11l-3-6.5" strokeWidth="1.4" />
    </>
  ),
  examples: (
    <>
      <circle cx="12" cy="12" r="8.5" />
      <path d="M12 6v12M6 12h12" strokeWidth="1.2" opacity="0.75" />
    </>
  ),
  risks_issues: signs.exclamation,
  conflicts: signs.cross,
  timeline: (
    <g strokeWidth="1.6">
      <circle cx="12" cy="5" r="2.2" />
      <circle cx="12" cy="12" r="2.2" />
      <circle cx="12" cy="19" r="2.2" />
    </g>
  ),
  quotes: <g strokeWidth="1.6">{signs.quotes}</g>,
  speakers: (
    <>
      <circle cx="9" cy="8" r="3.5" />
      <path d="M2.8 19.5c.4-3.6 2.7-5.5 6.2-5.5s5.8 1.9 6.2 5.5" />
      <path d="M16 6a2.6 2.6 0 1 1 .8 5.1M18 14.5c2 .5 3.1 2 3.4 4.2" strokeWidth="1.5" />
    </>
  ),
  full_content: (
    <>
      <rect x="5" y="3.5" width="14" height="17" rx="4" />
      <path d="M9 9h6M9 13h6" strokeWidth="1.4" />
    </>
  ),
};
