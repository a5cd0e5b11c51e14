// The Android shell loads the client from a bundle that it can replace: found here, installed by the shell, and switched
// to when the user agrees.
import { appConfig } from '../config/buildConfig';
import { abortableDelay } from '../util/abort';
import { isPageNeeded } from '../util/leaving';
import { webBundleUpdaterPlugin, type WebBundleUpdaterPlugin } from './androidPlugins';
import { fetchLatestRelease } from './releaseFeed';
import { isNewerVersion } from './version';

export interface WebBundleUpdate {
  version: string;
  /** Where the shell has put it. */
  path: string;
}

/** None outside the Android shell, and when nothing newer could be installed. Never fails. */
export async function checkWebBundleUpdate(): Promise<WebBundleUpdate | undefined> {
  const plugin = webBundleUpdaterPlugin();
  return plugin && fetchWebBundleUpdate(plugin);
}

async function fetchWebBundleUpdate(plugin: WebBundleUpdaterPlugin): Promise<WebBundleUpdate | undefined> {
  const release = await fetchLatestRelease('android-webbundle');
  if (!release || !isNewerVersion(release.version, appConfig.appVersion)) return undefined;
  const sha256 = await fetchBundleSha256(`${release.url}.sha256`);
  if (!sha256) return undefined;
  try {
    const { path } = await plugin.install({ ...release, sha256 });
    return path ? { version: release.version, path } : undefined;
  } catch {
    return undefined;
  }
}

/** Reads what the usual checksum tools write: the digest, then perhaps a file name. */
async function fetchBundleSha256(url: string): Promise<string | undefined> {
  try {
    const response = await fetch(url);
    const [digest = ''] = response.ok ? (await response.text()).trim().split(/\s+/) : [];
    return /^[0-9a-f]{64}$/i.test(digest) ? digest.toLowerCase() : undefined;
  } catch {
    return undefined;
  }
}

const pageNeededPollMs = 1000;

/** Whether the shell has switched; it then loads the page anew, so a file on its way arrives first. */
export async function applyAppUpdate({ path, version }: WebBundleUpdate): Promise<boolean> {
  while (isPageNeeded()) await abortableDelay(pageNeededPollMs);
  try {
    const plugin = webBundleUpdaterPlugin();
    await plugin?.activate({ path, version });
    return plugin !== undefined;
  } catch {
    return false;
  }
}

/** Of the Android shell itself, which is older than the bundle that it runs. */
export async function getShellVersion(): Promise<string | undefined> {
  try {
    return (await webBundleUpdaterPlugin()?.getInfo())?.shellVersion || undefined;
  } catch {
    return undefined;
  }
}

/** Without this call the shell takes the bundle for broken and goes back to the one before. */
export async function notifyWebBundleReady(): Promise<void> {
  try {
    await webBundleUpdaterPlugin()?.notifyReady();
  } catch {
    // The shell will ask again at the next start.
  }
}
