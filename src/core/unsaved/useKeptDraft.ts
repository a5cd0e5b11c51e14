import { useEffect } from 'react';
import { askBeforeLeaving } from '../util/leaving';
import { dropDraft, keepDraft } from './drafts';

/**
 * Until it is saved, what was typed waits in storage. Where that is full or forbidden, the browser asks before the page closes.
 * @param draft the same object until something changes; none once there is nothing to lose
 */
export function useKeptDraft(subject: string, draft: object | undefined): void {
  useEffect(() => {
    if (!draft) {
      dropDraft(subject);
      return;
    }
    if (keepDraft(subject, draft)) return;
    return askBeforeLeaving(() => true);
  }, [subject, draft]);
}
