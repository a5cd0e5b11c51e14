// Settings of a build, given as environment variables to `vite build`.
interface ImportMetaEnv {
  readonly PARLEVO_BUILD_TARGET?: 'browser' | 'shell';
  readonly PARLEVO_BUILD_API_ORIGIN?: string;
  readonly PARLEVO_BUILD_SITE_ORIGIN?: string;
  readonly PARLEVO_BUILD_WECHAT_APP_ID?: string;
  readonly PARLEVO_BUILD_WECHAT_ORIGIN?: string;
  readonly PARLEVO_BUILD_PLACEHOLDER_EMAIL_SUFFIX?: string;
  readonly PARLEVO_BUILD_LEGAL_EMAIL?: string;
}
