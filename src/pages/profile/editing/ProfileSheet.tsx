import type { ReactNode } from 'react';
import { BottomSheet } from '../../../core/ui/BottomSheet';
import { useProfileStore } from '../../../memory/profile/profileStore';

interface ProfileSheetProps {
  open: boolean;
  title: string;
  onClose: () => void;
  children: ReactNode;
}

/** Stays open while something is being saved. A failure that it showed is over with it. */
export function ProfileSheet({ onClose, ...sheet }: ProfileSheetProps) {
  function close() {
    const { savingResource, clearGoalActionError } = useProfileStore.getState();
    if (savingResource) return;
    clearGoalActionError();
    onClose();
  }
  return <BottomSheet {...sheet} onClose={close} />;
}
