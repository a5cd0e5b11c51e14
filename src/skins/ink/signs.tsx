// Small signs on a grid of 24, as a loaded brush leaves them: filled shapes, the second part in thinner ink.
import { roundPen } from '../kit/Drawing';
import { outlines } from '../kit/outlines';

const plain = outlines('round');
const line = (width: number) => ({ ...roundPen(width), fill: 'none' });

/** The tip of a brush in its stand, split like a drop that parts: also a microphone. */
export const microphone = (
  <>
    <path
      fillRule="evenodd"
      d="M12 1.1c2.5 1.4 4.1 3.3 4.1 6v3.2c0 2.9-1.7 4.8-4.1 4.8s-4.1-1.9-4.1-4.8V7.1c0-2.7 1.6-4.6 4.1-6Zm0 2.3-.7 6.1c-.1 1 1.5 1 1.4 0Z"
    />
    <path
      d="M5 9.7c.1 5.3 2.6 8 7 8s6.9-2.8 7-8.1M12 18v3M7.3 21.6c3.1-.5 6.3-.5 9.5 0"
      {...line(2)}
      opacity="0.62"
    />
  </>
);

const page = (
  <path
    fillRule="evenodd"
    d="M5.6 2.6c2.8-.4 5.7-.3 8.5-.1l4.8 5c.2 4.5.2 9-.2 13.6-4.3.5-8.7.5-13.1.1-.4-6.2-.3-12.4 0-18.6Zm2 2c-.2 4.9-.2 9.8 0 14.7 3 .3 6.1.2 9.2 0 .2-3.5.2-7 .1-10.4l-4.3-.1-.1-4.3c-1.6-.1-3.3-.1-4.9.1Z"
  />
);

export const navSigns = {
  record: (
    <>
      <path d="M20.7 1.6c.9.5 1.3 1.2 1.2 2.1-2.5 3.4-5.1 6.6-7.9 9.6l-2.8-2.4c2.9-3.3 6.1-6.4 9.5-9.3Z" />
      <path d="m10.4 11.8 2.8 2.4c-.7 3.4-3.4 4.8-7.9 4.7 1.5-1 1.9-2.1 2-3.5.2-2 1.2-3.2 3.1-3.6Z" />
      <path
        d="M2.6 21.1c5.9-.9 12.3-.9 18.6-.2.6.1.6 1 0 1.1-6.1.6-12.4.7-18.5.2-.8-.1-.8-1-.1-1.1Z"
        opacity="0.5"
      />
    </>
  ),
  timeline: (
    <>
      {page}
      <path d="M9 11.3h6.2M9 14.1h6.4M9 16.9h4.2" {...line(1.5)} opacity="0.62" />
    </>
  ),
  chat: (
    <path
      fillRule="evenodd"
      d="M3.2 4.6c5.7-1.1 11.7-1.1 17.7-.1.8 3.8.8 7.7 0 11.6-2.7.5-5.6.7-8.4.7l-5.2 4.7c-.6-1.5-.7-3-.6-4.7l-3.4-.5c-.9-3.9-.9-7.8-.1-11.7Zm1.9 1.8c-.5 2.7-.5 5.4 0 8.1l3.6.5.1 2.3 2.9-2.4c2.5 0 5-.1 7.5-.5.5-2.7.5-5.4 0-8.1-4.7-.7-9.4-.7-14.1.1Z"
    />
  ),
  profile: (
    <>
      <path d="M12.1 2.8c2.8-.1 4.7 1.8 4.7 4.6 0 2.9-1.9 5-4.7 5s-4.8-2-4.8-4.8 2-4.7 4.8-4.8Z" />
      <path d="M3.6 20.6c.5-4.5 3.6-6.9 8.5-6.9 4.8 0 7.8 2.3 8.4 6.8-5.5 1-11.3 1-16.9.1Z" opacity="0.72" />
    </>
  ),
};

export const momentSigns = {
  conversation: (
    <>
      <path
        d="M9.5 9c4-.8 8.2-.8 12.4-.1.5 2.8.5 5.6 0 8.4l-2 .4v3.6l-3.9-3.3c-2.2 0-4.4-.2-6.5-.6-.5-2.8-.5-5.6 0-8.4Z"
        opacity="0.58"
      />
      <path d="M2.3 3.4c4.3-.8 8.7-.8 13.1-.1.6 2.9.6 5.8 0 8.7-2 .3-4.1.5-6.2.5L5 16.1c-.3-1.2-.4-2.4-.3-3.7l-2.4-.3c-.6-2.9-.6-5.8 0-8.7Z" />
    </>
  ),
  note: (
    <>
      {page}
      <path d="M9 12.4h6.2M9 16h4.4" {...line(1.8)} opacity="0.58" />
    </>
  ),
  image: (
    <>
      <path
        fillRule="evenodd"
        d="M2.8 4c6.1-.6 12.3-.6 18.5 0 .5 5.3.5 10.7 0 16-6.2.6-12.4.6-18.5 0-.6-5.3-.6-10.7 0-16Zm1.9 1.9c-.3 4.1-.3 8.2 0 12.3 4.9.4 9.8.4 14.7 0 .3-4.1.3-8.2 0-12.3-4.9-.4-9.8-.4-14.7 0Z"
      />
      <path
        d="M5.6 17.2c1.3-3 2.6-5.6 4.1-7.9 1.3 1.4 2.3 2.9 3.2 4.7l2-2.1c1.4 1.6 2.6 3.3 3.5 5.3Z"
        opacity="0.58"
      />
    </>
  ),
  file: (
    <>
      {page}
      <path d="M13.4 3.2 18.2 8c-1.6.2-3.2.2-4.8.1Z" opacity="0.58" />
    </>
  ),
  link: (
    <>
      <path d="M10 13.8a4 4 0 0 0 5.7.3l3.2-3.2a4 4 0 0 0-5.7-5.7l-1.4 1.4" {...line(2)} />
      <path d="M14 10.2a4 4 0 0 0-5.7-.3l-3.2 3.2a4 4 0 0 0 5.7 5.7l1.4-1.4" {...line(2)} opacity="0.58" />
    </>
  ),
  feed: (
    <>
      <path d="M6 15.5c1.7 0 2.8 1 2.8 2.7S7.7 21 6 21s-2.8-1.1-2.8-2.8S4.3 15.5 6 15.5Z" />
      <path d="M4.5 10a9.5 9.5 0 0 1 9.7 9.7M4.5 4.2A15.4 15.4 0 0 1 20 19.7" {...line(2.3)} opacity="0.58" />
    </>
  ),
  reflection: (
    <path d="M14.6 2.5c-4 2.4-5.9 5.7-5.3 9.3.7 3.9 4 6.3 9.9 6.7-2 2.1-4.5 3.1-7.4 2.9C6.5 21 3 17.4 3 12.3c0-5.6 4.3-9.8 11.6-9.8Z" />
  ),
};

export const summarySigns = {
  todo: plain.check,
  decisions: (
    <>
      <rect x="4" y="4" width="16" height="16" rx="3" />
      <path d="M8.5 12h7" />
    </>
  ),
  meeting_overview: (
    <>
      <path d="M6 3.5h12v17H6Z" />
      <path d="M9.5 8h5M9.5 12h5M9.5 16h3" strokeWidth="1.6" />
    </>
  ),
  questions: plain.question,
  knowledge_points: (
    <>
      <rect x="3.5" y="4.5" width="17" height="15" rx="1" />
      <path d="M8.5 4.5v15M12.5 4.5v15" strokeWidth="1.5" />
    </>
  ),
  examples: <path d="M12 3.2c3.6 4.3 5.5 7.6 5.5 10.6a5.5 5.5 0 0 1-11 0c0-3 1.9-6.3 5.5-10.6Z" />,
  risks_issues: plain.exclamation,
  conflicts: plain.cross,
  timeline: (
    <>
      <path d="M12 3v18" strokeWidth="1.6" />
      <path d="M12 6h.01M12 12h.01M12 18h.01" strokeWidth="5.5" />
    </>
  ),
  quotes: (
    <path
      d="M10 7.5H5v6h3c0 2-.8 3-2.6 3.6M19 7.5h-5v6h3c0 2-.8 3-2.6 3.6"
      fill="currentColor"
      strokeWidth="1.6"
    />
  ),
  speakers: (
    <>
      <rect x="3" y="5" width="7.5" height="14" rx="3" strokeWidth="1.8" />
      <rect x="13.5" y="5" width="7.5" height="14" rx="3" strokeWidth="1.8" />
    </>
  ),
  full_content: (
    <>
      <rect x="5" y="3.5" width="14" height="17" rx="3" />
      <path d="M9 9.5h6M9 14h6" strokeWidth="1.5" />
    </>
  ),
};
