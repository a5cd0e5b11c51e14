// Every page of the client, one row each: the router, the frame's navigation and titles and the tab's title are made of
// these rows. Where a page stands, `core/routes` says under the same name.
import type { ParseKeys } from 'i18next';
import { List, MessageSquareText, UserRound } from 'lucide-react';
import type { ComponentType, ReactElement } from 'react';
import type { PageName } from '../../core/routes';
import type { NavItemKey } from '../../core/ui/SkinSlot';
import { MicIcon } from '../shell/MicIcon';
import { lazyPage, type LazyPage } from './lazyPage';

export interface Page {
  /** Each in a piece of code of its own. */
  view: ReactElement<unknown, LazyPage>;
  /** The frame around it: that of the app; for conferences only when they are reached from inside; or the page's own. */
  shell: 'app' | 'conference' | 'none';
  visibleTo: 'everyone' | 'users' | 'administrators';
  title: ParseKeys;
  /** The page itself begins with a title; else the frame says to screen readers which page it is. */
  showsTitle?: true;
  /** Beside the title in the top bar, the same in every language; a page without one goes by the product's name there. */
  code?: string;
  /** Where "back" leads on a narrow screen. */
  above?: PageName;
}

/** The main pages make up the navigation. */
export interface MainPage extends Page {
  code: string;
  Icon: ComponentType<{ size: number }>;
}

const LegalPage = lazyPage('legal', async () => (await import('../../pages/landing/LegalPage')).LegalPage);

const LandingPage = lazyPage(
  'landing',
  async () => (await import('../../pages/landing/LandingPage')).LandingPage,
);

const InfoPage = lazyPage(
  'info',
  async () => (await import('../../pages/landing/InfoPage')).InfoPage,
  // Whoever isn't signed in sees the film there, and then the sign-in page.
  { isPrelude: true },
);

export const pages: { readonly [Name in PageName]: Name extends NavItemKey ? MainPage : Page } = {
  record: {
    view: onDemand('record', async () => (await import('../../pages/record/RecordPage')).RecordPage),
    shell: 'app',
    visibleTo: 'users',
    title: 'nav.record',
    code: 'INPUT / READY',
    Icon: MicIcon,
  },
  timeline: {
    view: onDemand(
      'timeline',
      async () => (await import('../../pages/meetings/timeline/MeetingsPage')).MeetingsPage,
    ),
    shell: 'app',
    visibleTo: 'users',
    title: 'nav.timeline',
    code: 'MOMENTS',
    Icon: List,
  },
  chat: {
    view: onDemand(
      'profile-chat',
      async () => (await import('../../pages/profile/chat/ProfileChatPage')).ProfileChatPage,
    ),
    shell: 'app',
    visibleTo: 'users',
    title: 'nav.chat',
    showsTitle: true,
    code: 'PROFILE / CHAT',
    Icon: MessageSquareText,
  },
  profile: {
    view: onDemand('profile', async () => (await import('../../pages/profile/ProfilePage')).ProfilePage),
    shell: 'app',
    visibleTo: 'users',
    title: 'nav.profile',
    showsTitle: true,
    code: 'PROFILE / PRIVATE',
    Icon: UserRound,
  },
  moment: {
    view: onDemand(
      'meeting-detail',
      async () => (await import('../../pages/meetings/moment/MeetingDetailPage')).MeetingDetailPage,
    ),
    shell: 'app',
    visibleTo: 'users',
    title: 'topbar.detail',
    code: 'MOMENT',
    above: 'timeline',
  },
  suggestions: {
    view: onDemand(
      'suggestions',
      async () => (await import('../../pages/profile/suggestions/SuggestionsPage')).SuggestionsPage,
    ),
    shell: 'app',
    visibleTo: 'users',
    title: 'topbar.suggestions',
    showsTitle: true,
    code: 'PROFILE / HINTS',
    above: 'profile',
  },
  settings: {
    view: onDemand(
      'settings',
      async () => (await import('../../pages/account/settings/SettingsPage')).SettingsPage,
    ),
    shell: 'app',
    visibleTo: 'users',
    title: 'settings.title',
    showsTitle: true,
    code: 'SETTINGS / USER',
    above: 'profile',
  },
  admin: {
    view: onDemand(
      'admin',
      async () => (await import('../../pages/account/administration/AdminPage')).AdminPage,
    ),
    shell: 'app',
    visibleTo: 'administrators',
    title: 'topbar.admin',
    code: 'ADMIN / SECURE',
  },

  conferences: {
    view: onDemand(
      'conferences',
      async () => (await import('../../pages/conferences/ConferencesPage')).ConferencesPage,
    ),
    shell: 'conference',
    visibleTo: 'everyone',
    title: 'conference.listTitle',
    showsTitle: true,
  },
  conference: {
    view: onDemand(
      'conference-detail',
      async () => (await import('../../pages/conferences/ConferenceDetailPage')).ConferenceDetailPage,
    ),
    shell: 'conference',
    visibleTo: 'everyone',
    title: 'conference.listTitle',
    showsTitle: true,
  },
  conferenceSession: {
    view: onDemand(
      'conference-session',
      async () =>
        (await import('../../pages/conferences/session/ConferenceSessionPage')).ConferenceSessionPage,
    ),
    shell: 'conference',
    visibleTo: 'everyone',
    title: 'conference.listTitle',
    showsTitle: true,
    above: 'conference',
  },
  conferenceManage: {
    view: onDemand(
      'conference-manage',
      async () =>
        (await import('../../pages/conferences/organiser/ManageConferencePage')).ManageConferencePage,
    ),
    shell: 'conference',
    visibleTo: 'users',
    title: 'conference.manage.kicker',
    showsTitle: true,
    above: 'conference',
  },
  conferenceSessionEdit: {
    view: onDemand(
      'conference-session-edit',
      async () =>
        (await import('../../pages/conferences/organiser/ConferenceSessionEditPage'))
          .ConferenceSessionEditPage,
    ),
    shell: 'conference',
    visibleTo: 'users',
    title: 'conference.manage.editSession',
    showsTitle: true,
    above: 'conferenceManage',
  },

  login: {
    view: onDemand('login', async () => (await import('../../pages/account/LoginPage')).LoginPage),
    shell: 'none',
    visibleTo: 'everyone',
    title: 'login.signIn',
  },
  authCallback: {
    view: onDemand(
      'oauth-callback',
      async () => (await import('../../pages/account/OAuthCallbackPage')).OAuthCallbackPage,
    ),
    shell: 'none',
    visibleTo: 'everyone',
    title: 'login.signIn',
  },
  info: {
    view: <InfoPage Chapters={LandingPage} />,
    shell: 'none',
    visibleTo: 'everyone',
    title: 'info.heroTitle',
  },
  privacy: {
    view: <LegalPage kind="privacy" />,
    shell: 'none',
    visibleTo: 'everyone',
    title: 'legal.privacyTitle',
  },
  terms: {
    view: <LegalPage kind="terms" />,
    shell: 'none',
    visibleTo: 'everyone',
    title: 'legal.termsTitle',
  },
  share: {
    view: onDemand('share', async () => (await import('../../pages/meetings/share/SharePage')).SharePage),
    shell: 'none',
    visibleTo: 'everyone',
    title: 'share.sharedMoment',
  },
  memoryDemo: {
    view: onDemand(
      'profile-memory-demo',
      async () =>
        (await import('../../pages/profile/memoryDemo/ProfileMemoryDemoPage')).ProfileMemoryDemoPage,
    ),
    shell: 'none',
    visibleTo: 'everyone',
    title: 'profile.title',
  },
};

/** The frame around the pages of the signed-in app. */
export const Layout = lazyPage('layout', async () => (await import('../shell/Layout')).Layout);

/** So that moving between the main pages is immediate. */
export function preloadMainPages(): void {
  for (const { view } of [pages.record, pages.timeline, pages.chat, pages.profile, pages.moment])
    void view.type.preload();
}

function onDemand(name: string, load: () => Promise<ComponentType>) {
  const View = lazyPage(name, load);
  return <View />;
}
