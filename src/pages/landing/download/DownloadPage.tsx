// The clients that can be installed, and the one for this device first. No address leads here yet.
import { Apple, Globe, Monitor, Smartphone } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link, useLocation, useNavigate } from 'react-router';
import { useAuthStore } from '../../../core/auth/authStore';
import { LangSelect } from '../../../core/language/LangSelect';
import { fetchLatestRelease } from '../../../core/platform/releaseFeed';
import { routes } from '../../../core/routes';
import { BackButton } from '../../../core/ui/BackButton';
import { BrandWordmark, SkinBrandMark } from '../../../core/ui/BrandMark';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Skeleton } from '../../../core/ui/Skeleton';
import { useLoad } from '../../../core/ui/useLoad';
import {
  buildDownloadEntries,
  isMobile,
  readUserAgent,
  type DownloadEntry,
  type LiveReleases,
} from './entries';
import { DownloadManifestError, loadDownloadManifest, type DownloadManifest } from './manifest';
import { QrImage } from './QrImage';
import './download.css';

/**
 * Entries name their icon as a plain string, which keeps components out of the row data; every
 * name that DownloadEntry allows needs a key here.
 */
const icons = { apple: Apple, phone: Smartphone, monitor: Monitor, globe: Globe };

/**
 * Joins two independent loads: the manifest decides whether there are rows at all, while the live
 * releases can only replace the version and address of rows that the manifest has. Both are turned
 * into entries on each render, so a late release simply updates the list.
 */
export function DownloadPage() {
  const { t } = useTranslation();
  const { key } = useLocation();
  const navigate = useNavigate();
  const authed = useAuthStore((state) => state.authed);
  // Until there is a value or an error, six skeletons hold the place of the rows. An error
  // replaces the list by a banner whose retry loads the manifest again.
  const { value: manifest, error, reload } = useLoad('manifest', loadManifest);
  // Waiting and failing both count as no live releases, so the feed can neither hold up the rows
  // nor bring up the error banner.
  const live = useLoad('releases', loadLiveReleases).value ?? {};
  // Taken once, with the iPad correction, for both the rows and the QR code: an iPad counts as
  // mobile here and is not offered a code to scan.
  const userAgent = readUserAgent(navigator);
  // React Router gives the first location of a session the key `default`. Going back from there
  // would leave the app or do nothing, so the back button then leads to the home or info page
  // instead.
  const cameFromInside = key !== 'default';

  return (
    <div className="pv-page pv-download">
      <header className="pv-header">
        <div className="pv-container-wide pv-download__header">
          <BackButton
            label={t('common.back')}
            onClick={() =>
              void (cameFromInside ? navigate(-1) : navigate(authed ? routes.home : routes.info))
            }
          />
          <Link to={routes.info} className="pv-download__brand">
            <SkinBrandMark size={30} />
            <BrandWordmark />
          </Link>
          <LangSelect />
          <Link to={authed ? routes.home : routes.login} className="pv-button pv-button--primary">
            {t(authed ? 'info.ctaOpen' : 'info.ctaStart')}
          </Link>
        </div>
      </header>
      <main className="pv-container pv-download__main">
        <span className="pv-download__mark">
          <SkinBrandMark size={48} />
        </span>
        <h1 className="pv-h1">{t('download.title')}</h1>
        <p className="pv-muted">{t('download.tagline')}</p>
        {error ? (
          <ErrorBanner message={t('download.error')} onRetry={reload} />
        ) : (
          <ul className="pv-download__entries">
            {manifest
              ? buildDownloadEntries(manifest, live, t, { userAgent, authed }).map((entry) => (
                  <EntryCard key={entry.key} entry={entry} />
                ))
              : Array.from({ length: 6 }, (_, index) => (
                  <li key={index}>
                    <Skeleton className="pv-download__waiting" />
                  </li>
                ))}
          </ul>
        )}
        {manifest && (
          <div className="pv-download__foot">
            {!isMobile(userAgent) && (
              <>
                <QrImage value={location.href} size={76} alt={t('download.qrAlt')} />
                {t('download.scanHint')} ·{' '}
              </>
            )}
            {t('download.updated', { date: manifest.updatedAt })}
          </div>
        )}
      </main>
    </div>
  );
}

/**
 * Logs and rethrows: the rejection has to reach `useLoad`, since the banner and its retry depend
 * on it.
 */
async function loadManifest(): Promise<DownloadManifest> {
  try {
    return await loadDownloadManifest();
  } catch (failure) {
    // A DownloadManifestError is the expected kind of failure and goes unlogged; whatever else was
    // thrown is put on the console.
    if (!(failure instanceof DownloadManifestError)) console.error('[downloads]', failure);
    throw failure;
  }
}

/**
 * Asks for both at once. They succeed or fail together: if either call rejected, the other's
 * release would be lost too, and the manifest's builds would stand.
 */
async function loadLiveReleases(): Promise<LiveReleases> {
  const [android, windows] = await Promise.all([
    fetchLatestRelease('android'),
    fetchLatestRelease('windows-x64'),
  ]);
  return { android, windows };
}

/**
 * A page of the app wins over an address, and an entry with neither shows its action as plain
 * text, as for a client that is still to come.
 */
function EntryCard({ entry }: { entry: DownloadEntry }) {
  const { icon, name, note, url, to, action, opensElsewhere, isForThisDevice } = entry;
  const Icon = icons[icon];
  // All links read the same; what they lead to stands beside them.
  const label = `${action} ${name}`;
  // Applies only to the plain anchor. The new tab gets no handle on this window and no referrer.
  const elsewhere = opensElsewhere ? { target: '_blank', rel: 'noopener noreferrer' } : {};
  return (
    <li className={`pv-card pv-download__entry ${isForThisDevice ? 'is-selected' : ''}`}>
      <span className="pv-download__icon">
        <Icon size={22} aria-hidden="true" />
      </span>
      <span className="pv-download__words">
        <strong>{name}</strong>
        {note && <span>{note}</span>}
      </span>
      {to ? (
        <Link to={to} aria-label={label}>
          {action}
        </Link>
      ) : url ? (
        <a href={url} aria-label={label} {...elsewhere}>
          {action}
        </a>
      ) : (
        <span className="pv-faint">{action}</span>
      )}
    </li>
  );
}
