import { useEffect, useState } from 'react';
import { api } from '../../../core/http/api';
import { attachmentRefreshDelay, soonestMs, type AttachmentLinks } from './attachments';

/** Browsers take a longer wait for none at all. */
const longestWaitMs = 24 * 3_600_000;
/** Where the clocks differ, every new link seems to be due at once. */
const calmWaitMs = 15_000;

/** The download links of these assets, renewed before they expire; the last ones stand until all new ones are there. */
export function useAttachmentLinks(assetIds: readonly number[]): AttachmentLinks {
  const [links, setLinks] = useState<AttachmentLinks>({});
  const key = [...new Set(assetIds)].join();

  useEffect(() => {
    if (!key) return;
    const ids = key.split(',').map(Number);
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isCurrent = true;
    let wasDue = false;

    async function fetchAll() {
      const answers = await Promise.all(ids.map((id) => api.getMomentAssetDownload(id).catch(() => null)));
      if (!isCurrent) return;
      // What can't be renewed just now may still work for a while.
      setLinks((last) =>
        Object.fromEntries(ids.map((id, index) => [id, answers[index] ?? last[id] ?? null])),
      );
      const delay = attachmentRefreshDelay(answers, Date.now());
      if (delay === undefined) return;
      const isDue = delay === soonestMs;
      const wait = isDue && wasDue ? calmWaitMs : Math.min(longestWaitMs, delay);
      wasDue = isDue;
      timer = setTimeout(() => void fetchAll(), wait);
    }
    void fetchAll();
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [key]);

  return links;
}
