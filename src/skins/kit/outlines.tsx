// Plain signs that most skins draw alike and only their pens tell apart, on a grid of 24. What makes a skin itself stands in
// its own folder.

export function outlines(corners: 'round' | 'sharp') {
  const round = corners === 'round';
  /** A line without length shows only its ends. */
  const dots = (d: string) => <path d={d} strokeLinecap={round ? 'round' : 'square'} />;
  const page = (
    <path
      d={
        round
          ? 'M14 3.5H7.5a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2h9a2 2 0 0 0 2-2V8ZM14 3.5V8h4.5'
          : 'M14 3.5H5.5v17h13V8ZM14 3.5V8h4.5'
      }
    />
  );
  return {
    microphone: (
      <>
        <rect x="9" y="3" width="6" height="11" rx={round ? 3 : 0} />
        <path d="M5.5 11.5a6.5 6.5 0 0 0 13 0M12 18v3M8.5 21h7" />
      </>
    ),
    list: (
      <>
        <path d="M9.5 6H20M9.5 12H20M9.5 18H20" />
        {dots('M4.5 6h.01M4.5 12h.01M4.5 18h.01')}
      </>
    ),
    speech: (
      <path
        d={
          round
            ? 'M7 4.5h10a3 3 0 0 1 3 3v5a3 3 0 0 1-3 3h-5l-4.5 4v-4H7a3 3 0 0 1-3-3v-5a3 3 0 0 1 3-3Z'
            : 'M4 4.5h16v11h-8l-4.5 4v-4H4Z'
        }
      />
    ),
    person: (
      <>
        <circle cx="12" cy="8" r="3.8" />
        <path d="M4.5 20.5c.6-4.4 3.4-6.5 7.5-6.5s6.9 2.1 7.5 6.5" />
      </>
    ),
    page,
    note: (
      <>
        {page}
        <path d="M9 12.5h6M9 16h4" />
      </>
    ),
    picture: (
      <>
        <rect x="3.5" y="4.5" width="17" height="15" rx={round ? 3 : 0} />
        <path d="m4.5 17 4.8-5 3.5 3.4 2.6-2.4 4.2 4" />
      </>
    ),
    chain: (
      <path d="M10 13.8a4 4 0 0 0 5.7.3l3.2-3.2a4 4 0 0 0-5.7-5.7l-1.4 1.4M14 10.2a4 4 0 0 0-5.7-.3l-3.2 3.2a4 4 0 0 0 5.7 5.7l1.4-1.4" />
    ),
    broadcast: (
      <>
        <path d="M5 11.5A7.5 7.5 0 0 1 12.5 19M5 5a14 14 0 0 1 14 14" />
        {dots('M5.5 18.5h.01')}
      </>
    ),
    check: <path d="m5 12.8 4.6 4.7L19.5 7" />,
    question: (
      <>
        <path d="M8.2 8.6a3.9 3.9 0 1 1 5.9 3.4c-1.4.8-2.1 1.5-2.1 3" />
        {dots('M12 19.2h.01')}
      </>
    ),
    exclamation: (
      <>
        <path d="M12 4.5v10" />
        {dots('M12 19.2h.01')}
      </>
    ),
    cross: <path d="m6 6 12 12M18 6 6 18" />,
    quotes: (
      <path d="M10 8.5H5.5v5H10v-5Zm0 5c0 2.4-1.2 3.7-3.3 4.2M18.5 8.5H14v5h4.5v-5Zm0 5c0 2.4-1.2 3.7-3.3 4.2" />
    ),
  };
}

/** The kinds of moment in those signs; a reflection is something else in every skin. */
export function momentOutlines(signs: ReturnType<typeof outlines>) {
  return {
    conversation: signs.speech,
    note: signs.note,
    image: signs.picture,
    file: signs.page,
    link: signs.chain,
    feed: signs.broadcast,
  };
}
