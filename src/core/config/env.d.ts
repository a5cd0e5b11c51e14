// Every setting of a build, given as an environment variable to `vite build`. Each may be left out.
interface ImportMetaEnv {
  readonly PARLEVO_BUILD_TARGET?: 'browser' | 'shell';
  readonly PARLEVO_BUILD_API_ORIGIN?: string;
  readonly PARLEVO_BUILD_SITE_ORIGIN?: string;
  readonly PARLEVO_BUILD_WECHAT_APP_ID?: string;
  readonly PARLEVO_BUILD_WECHAT_ORIGIN?: string;
  readonly PARLEVO_BUILD_PLACEHOLDER_EMAIL_SUFFIX?: string;
  /** Where the legal pages say to write to. */
  readonly PARLEVO_BUILD_LEGAL_EMAIL?: string;
  /** The website's registration with an authority, and the page that proves it. */
  readonly PARLEVO_BUILD_FILING_NUMBER?: string;
  readonly PARLEVO_BUILD_FILING_URL?: string;
  /** After how many seconds a recording begins its next segment. For tests: nobody wants to wait a minute. */
  readonly PARLEVO_BUILD_SEGMENT_SECONDS?: string;
}
