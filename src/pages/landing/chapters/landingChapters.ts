// The chapters of the landing page, from top to bottom. Each is a section with its id.

/** Where in the window an edge of the section has to be, as a share from its top. */
interface Stretch {
  from: { topEdgeAt: number };
  to: { bottomEdgeAt: number };
}

const whileItPasses: Stretch = { from: { topEdgeAt: 1 }, to: { bottomEdgeAt: 0 } };

/** Over `stretch`, the background's intensity grows from nothing to all. */
export const landingChapters = [
  {
    id: 'hero',
    name: 'info.rail.hero',
    title: 'info.heroTitle',
    stretch: { from: { topEdgeAt: 0 }, to: { bottomEdgeAt: 0 } },
  },
  {
    id: 'summary',
    name: 'info.rail.summary',
    title: 'info.ch3Title',
    stretch: { from: { topEdgeAt: 0.6 }, to: { bottomEdgeAt: 1 } },
  },
  {
    id: 'ask',
    name: 'info.rail.ask',
    title: 'info.ch4Title',
    stretch: { from: { topEdgeAt: 0.7 }, to: { bottomEdgeAt: 0.3 } },
  },
  { id: 'conference', name: 'info.rail.conference', title: 'info.ch5Title', stretch: whileItPasses },
  { id: 'more', name: 'info.rail.more', title: 'info.moreTitle', stretch: whileItPasses },
  { id: 'closing', name: 'info.rail.closing', title: 'info.closingTitle', stretch: whileItPasses },
] as const;

export type ChapterId = (typeof landingChapters)[number]['id'];
