/*
 * Looks for an Android release newer than the running version and offers its download link, until
 * the user closes the banner for that release.
 */
import { useTranslation } from 'react-i18next';
import { appConfig } from '../../core/config/buildConfig';
import { fetchLatestRelease } from '../../core/platform/releaseFeed';
import { isNewerVersion } from '../../core/platform/version';
import { getShellVersion } from '../../core/platform/webBundle';
import { UpdateBanner } from './UpdateBanner';
import { useDismissal } from './useDismissal';
import { useOncePerPageLoad } from './useOncePerPageLoad';

/** A newer Android app can be downloaded; whoever uses another client may own a phone too. */
export function ShellUpdateBanner() {
  const { t } = useTranslation();
  // `findNewerRelease` has to stay a module-level function: the answer is kept by function
  // identity, so an inline one would ask anew with each render.
  const release = useOncePerPageLoad(findNewerRelease);
  const [dismissed, dismiss] = useDismissal('parlevo.update_dismissed');
  // Version 2.1.0 gives `android:2.1.0`; closing stores that name, and a later 2.2.0 no longer
  // matches it.
  const name = release && `android:${release.version}`;
  if (!name || name === dismissed) return null;
  return (
    <UpdateBanner
      text={t('update.available', { version: release.version })}
      onDismiss={() => dismiss(name)}
      action={
        <a
          className="pv-button pv-button--primary pv-button--sm"
          href={release.url}
          target="_blank"
          rel="noreferrer"
        >
          {t('update.cta')}
        </a>
      }
    />
  );
}

async function findNewerRelease() {
  const [release, shellVersion] = await Promise.all([fetchLatestRelease('android'), getShellVersion()]);
  // Without a shell version, as the `??` allows for, the client's own version is compared.
  return release && isNewerVersion(release.version, shellVersion ?? appConfig.appVersion)
    ? release
    : undefined;
}
