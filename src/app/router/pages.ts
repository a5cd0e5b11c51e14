// Every page, each in a piece of code of its own.
import { lazyPage } from './lazyPage';

/** Shown until the page itself is built. */
const placeholder = async () => (await import('../PlaceholderPage')).PlaceholderPage;

/**
 * The name is both the key of the reload mark and the key of the Suspense boundary, so no two
 * pages here share one. Under a common name, one page's reload would use up the other's.
 */
export const LoginPage = lazyPage(
  'login',
  async () => (await import('../../pages/account/LoginPage')).LoginPage,
);
export const OAuthCallbackPage = lazyPage(
  'oauth-callback',
  async () => (await import('../../pages/account/OAuthCallbackPage')).OAuthCallbackPage,
);
/**
 * Pages with the same placeholder still get a component and a mark of their own: a failed load of
 * "settings" leaves the one reload of "admin" untouched.
 */
export const SettingsPage = lazyPage('settings', placeholder);
export const AdminPage = lazyPage('admin', placeholder);

export const RecordPage = lazyPage('record', placeholder);

export const MeetingsPage = lazyPage('timeline', placeholder);
export const MeetingDetailPage = lazyPage('meeting-detail', placeholder);
export const SharePage = lazyPage('share', placeholder);

export const ProfileChatPage = lazyPage('profile-chat', placeholder);
export const ProfilePage = lazyPage('profile', placeholder);
export const SuggestionsPage = lazyPage('suggestions', placeholder);
export const ProfileMemoryDemoPage = lazyPage('profile-memory-demo', placeholder);

export const ConferencesPage = lazyPage('conferences', placeholder);
export const ConferenceDetailPage = lazyPage('conference-detail', placeholder);
export const ConferenceSessionPage = lazyPage('conference-session', placeholder);
export const ManageConferencePage = lazyPage('conference-manage', placeholder);
export const ConferenceSessionEditPage = lazyPage('conference-session-edit', placeholder);

export const InfoPage = lazyPage('info', placeholder);
export const LegalPage = lazyPage(
  'legal',
  async () => (await import('../../pages/landing/LegalPage')).LegalPage,
);

export const Layout = lazyPage('layout', async () => (await import('../shell/Layout')).Layout);

/** So that moving between the main pages is immediate. */
export function preloadMainPages(): void {
  // The five loads start side by side without being awaited. A failure does no harm here: preload
  // swallows it, and the page is fetched again when it is shown. A page already mounted keeps the
  // component it began with; only later mounts use the preloaded one.
  for (const page of [RecordPage, MeetingsPage, ProfileChatPage, ProfilePage, MeetingDetailPage])
    page.preload();
}
