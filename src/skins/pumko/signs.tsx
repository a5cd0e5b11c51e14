// What this cat knows of a meeting: yarn, fish, tails and other cats. Lines on a grid of 24.
import type { ReactNode } from 'react';
import type { SkinSlotProps } from '../../core/ui/SkinSlot';
import { outlines } from '../kit/outlines';
import { Paw, pawAt } from './Paw';

const signs = outlines('round');
const thin = { strokeWidth: 1.4 };
const filled = { fill: 'currentColor', stroke: 'none' };
/** Marks inside a filled figure show what lies behind it. */
const carved = { fill: 'none', stroke: 'var(--pumko-face)' };

/** Round cheeks and two ears, five units to each side of its middle. */
const catHead = 'M-5.2-.4-5-5.8-2-4a6.6 6.6 0 0 1 4 0l3-1.8.2 5.4a5.2 4.9 0 1 1-10.4 0Z';
const catEyes = 'M-2-.4v.01M2-.4v.01';

export const microphone = (
  <>
    {signs.microphone}
    <path d="M5.6 6.9 2.4 5.8M5.4 9.6H2M18.4 6.9l3.2-1.1M18.6 9.6H22" {...thin} />
  </>
);

export const momentSigns: Record<SkinSlotProps['icon.momentType']['kind'], ReactNode> = {
  conversation: (
    <>
      <path d="M5.5 4h8A2.5 2.5 0 0 1 16 6.5v4.5a2.5 2.5 0 0 1-2.5 2.5H9L5.5 16.7V13.5A2.5 2.5 0 0 1 3 11V6.5A2.5 2.5 0 0 1 5.5 4Z" />
      <path d="M19.3 9.2A2.5 2.5 0 0 1 21 11.6v4a2.5 2.5 0 0 1-2.5 2.5v2.9L15 18.1h-2.5" />
    </>
  ),
  note: (
    <>
      <path d="M14 20.5H6.5a2 2 0 0 1-2-2v-13a2 2 0 0 1 2-2h11a2 2 0 0 1 2 2V15ZM14 20.5V17a2 2 0 0 1 2-2h3.5" />
      <path d="M8.5 8.5h7M8.5 12h4" />
    </>
  ),
  image: (
    <>
      {signs.picture}
      <path d="M15.5 8.8h.01" strokeWidth="3" />
    </>
  ),
  file: (
    <path d="M3.5 7a2 2 0 0 1 2-2h3.7a2 2 0 0 1 1.5.7L12.3 7.5h6.2a2 2 0 0 1 2 2V17a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2Z" />
  ),
  link: (
    <>
      <circle cx="8.7" cy="12" r="5.2" />
      <circle cx="15.3" cy="12" r="5.2" />
    </>
  ),
  feed: signs.broadcast,
  reflection: <Paw toes={3} />,
};

export const summarySigns = {
  todo: (
    <>
      <Paw />
      <path d="m9.3 16.2 2 2 3.6-4" {...carved} />
    </>
  ),
  decisions: <Paw />,
  meeting_overview: (
    <>
      <path d="M5.6 9.7 5 3.5l5 2.3a9 9 0 0 1 4 0l5-2.3-.6 6.2a8 8 0 1 1-12.8 0Z" />
      <path d="M12 9.8v4.4l2.8 1.7" />
    </>
  ),
  questions: signs.question,
  knowledge_points: (
    <>
      <circle cx="11" cy="11" r="7.5" />
      <path d="M4.5 8.5c5-1 9.5 1.5 11.7 7.8M8.5 4c4.5.8 8 3.8 9.6 8.3M4.3 13.8c3-.4 5.5 1 7 4.5" {...thin} />
      <path d="M14 18c2.5 2.5 5 3 7.5 1.5" />
    </>
  ),
  examples: (
    <>
      <path d="M2.8 12c3-4.7 9.2-6.3 13.7-1.5l4.7-3.3v9.6l-4.7-3.3C12 18.3 5.8 16.7 2.8 12Z" />
      <path d="M7.3 11.3h.01" strokeWidth="2.6" />
      <path d="M11 9.5c1.2 1.6 1.2 3.4 0 5" {...thin} />
    </>
  ),
  risks_issues: (
    <>
      <path d="m12 2.5 2.3 2.7 3.4-.9.5 3.5 3.2 1.5-1.7 3.1 1.7 3.1-3.2 1.5-.5 3.5-3.4-.9L12 22.3l-2.3-2.7-3.4.9-.5-3.5-3.2-1.5 1.7-3.1-1.7-3.1 3.2-1.5.5-3.5 3.4.9Z" />
      <path d="M9.2 10.8h.01M14.8 10.8h.01" strokeWidth="2.4" />
      <path d="M9.5 15.8c1.5-1.4 3.5-1.4 5 0" />
    </>
  ),
  conflicts: (
    <g strokeWidth="3">
      <path d="M4 19.5c7 0 11-4.5 11.5-9.5.3-3.4 3-5 5-3.4" strokeOpacity="0.55" />
      <path d="M20 19.5c-7 0-11-4.5-11.5-9.5-.3-3.4-3-5-5-3.4" />
    </g>
  ),
  timeline: (
    <>
      <path d="M4 20.5c9 .5 15.5-4 15.5-10 0-4.3-3-6.7-6.2-6.7-2.8 0-4.8 2-4.8 4.3 0 2 1.5 3.4 3.3 3.4" />
      <g {...filled}>
        <circle cx="8.5" cy="20" r="2.3" />
        <circle cx="17.7" cy="14.8" r="2.3" />
        <circle cx="16.6" cy="5" r="2.3" />
      </g>
    </>
  ),
  quotes: (
    <>
      <Paw transform={pawAt(6.5, 9.5, 0.52)} />
      <Paw transform={pawAt(17.5, 14.5, 0.52)} />
    </>
  ),
  speakers: (
    <>
      <g transform="translate(8.8 10.8) scale(1.25)" strokeWidth="1.4">
        <path d={catHead} />
        <path d={catEyes} strokeWidth="1.6" />
      </g>
      <path d={catHead} transform="translate(18.5 18) scale(.72)" {...filled} />
    </>
  ),
  full_content: (
    <>
      {signs.page}
      <Paw transform={pawAt(12, 14, 0.42)} />
    </>
  ),
};
