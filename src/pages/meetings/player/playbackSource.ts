// What the player plays: the copy on this computer where the desktop shell has one, else the service's file.
import { useCallback, useEffect, useState } from 'react';
import type { AssetDownloadRecord } from '../../../api/records/moment';
import { api } from '../../../core/http/api';
import { recordingStorageBridge } from '../../../core/platform/desktopBridge';

interface PlaybackSource {
  url: string;
  filename: string;
  /** 0 while unknown. */
  durationSec: number;
}

interface LocalPlayback {
  url: string;
  filename: string;
  durationSec?: number;
}

function playbackSource(
  local: LocalPlayback | null,
  link: AssetDownloadRecord | null,
): PlaybackSource | null {
  if (local) return { url: local.url, filename: local.filename, durationSec: local.durationSec ?? 0 };
  if (!link) return null;
  return {
    url: link.download_url,
    filename: link.asset.filename,
    durationSec: link.asset.duration_sec ?? 0,
  };
}

/**
 * Every answer of the service signs a new address for the same file. Once the user listens, the player keeps the one that
 * it has, or each reading of the moment would stop it.
 */
export function usePlaybackSource(
  momentId: number,
  recording: AssetDownloadRecord | null,
  isInUse: boolean,
): [source: PlaybackSource | null, replaceBroken: () => Promise<string | undefined>] {
  const [local, setLocal] = useState<LocalPlayback | null>(null);
  const [link, setLink] = useState(recording);
  const [latest, setLatest] = useState(recording);
  if (recording !== latest) {
    setLatest(recording);
    if (!isInUse || recording?.asset.id !== link?.asset.id) setLink(recording);
  }

  useEffect(() => {
    let isCurrent = true;
    void recordingStorageBridge()
      ?.playbackForMoment(momentId)
      .then(
        (playback) => isCurrent && setLocal(playback ?? null),
        () => undefined,
      );
    return () => {
      isCurrent = false;
      setLocal(null);
    };
  }, [momentId]);

  /** For an address that has expired, or a copy that was moved away: answers the next one. Fails when there is none. */
  const replaceBroken = useCallback(async () => {
    if (local) {
      setLocal(null);
      return link?.download_url;
    }
    const fresh = link && (await api.getMomentAssetDownload(link.asset.id));
    setLink(fresh);
    return fresh?.download_url;
  }, [local, link]);

  return [playbackSource(local, link), replaceBroken];
}
