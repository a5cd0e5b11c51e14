import { useEffect, useState } from 'react';
import { findTranscriptDraft } from './draftStorage';

/** Whether the transcript is being corrected: also when corrections were left unsaved, which then show again. */
export function useTranscriptEditing(momentId: number): [boolean, (isEditing: boolean) => void] {
  const [isEditing, setEditing] = useState(false);
  useEffect(() => {
    let isShown = true;
    void findTranscriptDraft(momentId).then((draft) => {
      if (draft && isShown) setEditing(true);
    });
    return () => {
      isShown = false;
    };
  }, [momentId]);
  return [isEditing, setEditing];
}
