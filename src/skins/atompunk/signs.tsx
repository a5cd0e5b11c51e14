// What stands on the panel's keys, on a grid of 24.
import { momentOutlines, outlines } from '../kit/outlines';

const plain = outlines('sharp');
const lamp = { fill: 'currentColor', stroke: 'none' };

export const navSigns = {
  record: (
    <>
      {/* The frame's stylesheet fills the capsule while a recording runs. */}
      <path className="pv-mic-capsule" d="M9 3h6v11H9Z" />
      <path d="M5.5 11.5a6.5 6.5 0 0 0 13 0M12 18v3M8 21h8" />
    </>
  ),
  timeline: plain.list,
  chat: plain.speech,
  profile: <path d="M8.5 3.5h7v7h-7ZM4 21a8 8 0 0 1 16 0" />,
};

export const momentSigns = {
  ...momentOutlines(plain),
  reflection: <path d="M4 4h16v16H4ZM12 4v16M4 12h16" />,
};

export const summarySigns = {
  todo: <path d="M4 4h16v16H4ZM8 12l3 3.2 5-6.4" />,
  decisions: (
    <>
      <path d="M2.5 6.5h19v11h-19Z" />
      <path d="M12 9.5h6.5v5H12Z" {...lamp} />
    </>
  ),
  meeting_overview: <path d="M3.5 4.5h17v15h-17ZM6.5 16l4-7 3 4.5 1.5-2 2.5 4.5" />,
  questions: <g strokeLinecap="round">{plain.question}</g>,
  knowledge_points: (
    <>
      <circle cx="12" cy="12" r="9" />
      <circle cx="12" cy="12" r="3.5" />
    </>
  ),
  examples: <path d="M2 13h4.5L9 5.5l5 13 2.8-5.5H22" />,
  risks_issues: (
    <>
      <path d="M12 4 21 20H3ZM12 9.5v4.5" />
      <path d="M12 17h.01" strokeLinecap="square" />
    </>
  ),
  conflicts: plain.cross,
  timeline: (
    <>
      <path d="M7 2.5h10v19H7Z" />
      <path d="M10.5 5.5h3v3h-3ZM10.5 10.5h3v3h-3ZM10.5 15.5h3v3h-3Z" {...lamp} />
    </>
  ),
  quotes: <path d="M9.5 7H5v5h4.5V7Zm0 5v2.5L6.5 18M18.5 7H14v5h4.5V7Zm0 5v2.5l-3 3.5" />,
  speakers: <path d="M3.5 4h7v16h-7ZM14 10h6.5v10H14Z" />,
  full_content: (
    <>
      <path d="M4 4h16v16H4Z" />
      <path d="M8 10h8M8 14h8" strokeWidth="1.6" />
    </>
  ),
};
