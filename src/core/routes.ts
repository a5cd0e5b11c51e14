// The paths of all pages. The route table mounts them here, and every link and navigation asks here.

export const routes = {
  home: '/',
  record: '/',
  login: '/login',
  authCallback: '/auth/callback',
  timeline: '/timeline',
  chat: '/chat',
  moment: (id: number | string) => `/moments/${id}`,
  info: '/info',
  privacy: '/privacy',
  terms: '/terms',
  download: '/download',
  conferences: '/meetings',
  conference: (slug: string) => `/meetings/${slug}`,
  conferenceSchedule: (slug: string) => `/meetings/${slug}#schedule`,
  conferenceSession: (slug: string, id: number | string) => `/meetings/${slug}/sessions/${id}`,
  conferenceManage: (slug: string) => `/meetings/${slug}/manage`,
  conferenceSessionEdit: (slug: string, id: number | string) => `/meetings/${slug}/manage/sessions/${id}`,
  /** The record page with that session preselected as the destination of the recording. */
  conferenceRecord: (slug: string, sessionId: number | string) =>
    `/?conference=${encodeURIComponent(slug)}&session=${encodeURIComponent(sessionId)}`,
  share: (token: string) => `/share/${token}`,
  profile: '/profile',
  suggestions: '/suggestions',
  settings: '/settings',
  admin: '/admin',
} as const;
