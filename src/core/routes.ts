// Where every page stands. The router mounts the pages at these paths, and every link and navigation asks `routes`.

/** Pages with one address. */
const fixedPaths = {
  record: '/',
  timeline: '/timeline',
  chat: '/chat',
  profile: '/profile',
  suggestions: '/suggestions',
  settings: '/settings',
  admin: '/admin',
  conferences: '/meetings',
  login: '/login',
  authCallback: '/auth/callback',
  info: '/info',
  privacy: '/privacy',
  terms: '/terms',
  memoryDemo: '/demo/memory-profile',
} as const;

/** Pages that read a part of their address: the one whose name follows a colon. */
const openPaths = {
  moment: '/moments/:id',
  conference: '/meetings/:slug',
  conferenceSession: '/meetings/:slug/sessions/:sessionId',
  conferenceManage: '/meetings/:slug/manage',
  conferenceSessionEdit: '/meetings/:slug/manage/sessions/:sessionId',
  share: '/share/:token',
} as const;

/** `app/router/pages.tsx` has a row for each of them, with all else that there is to a page. */
export const pagePaths = { ...fixedPaths, ...openPaths };

export type PageName = keyof typeof pagePaths;

type Value = number | string;

export const routes = {
  ...fixedPaths,
  home: fixedPaths.record,
  download: '/download',
  moment: (id: Value) => filled(openPaths.moment, id),
  /** Opens the moment where these words were said. */
  momentWords: (id: Value, words: string) => filled(openPaths.moment, id) + wordsHash(words),
  conference: (slug: string) => filled(openPaths.conference, slug),
  conferenceSchedule: (slug: string) => `${filled(openPaths.conference, slug)}#schedule`,
  conferenceSession: (slug: string, id: Value) => filled(openPaths.conferenceSession, slug, id),
  conferenceManage: (slug: string) => filled(openPaths.conferenceManage, slug),
  conferenceSessionEdit: (slug: string, id: Value) => filled(openPaths.conferenceSessionEdit, slug, id),
  /** The record page with that session preselected as the destination of the recording. */
  conferenceRecord: (slug: string, sessionId: Value) =>
    `${fixedPaths.record}?conference=${encodeURIComponent(slug)}&session=${encodeURIComponent(sessionId)}`,
  share: (token: string) => filled(openPaths.share, token),
} as const;

/** For an address with a moment: where to open it. Behind the "#" the words stay in the browser. */
export function wordsHash(words: string): string {
  return words && `#${new URLSearchParams({ words }).toString()}`;
}

function filled(path: string, ...values: Value[]): string {
  return path.replace(/:\w+/g, () => String(values.shift()));
}
