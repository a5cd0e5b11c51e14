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
  /** The sites of the maker's products, and the previews that the website's own preview leads to. */
  readonly PARLEVO_BUILD_PARLEVO_SITE?: string;
  readonly PARLEVO_BUILD_PARLEVO_PREVIEW?: string;
  readonly PARLEVO_BUILD_LISBORA_SITE?: string;
  readonly PARLEVO_BUILD_LISBORA_PREVIEW?: string;
  readonly PARLEVO_BUILD_TAVRINO_SITE?: string;
  readonly PARLEVO_BUILD_TAVRINO_PREVIEW?: string;
  /** After how many seconds a recording begins its next segment. For tests: nobody wants to wait a minute. */
  readonly PARLEVO_BUILD_SEGMENT_SECONDS?: string;
}
