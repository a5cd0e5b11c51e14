import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { routes } from '../../core/routes';
import { useConfirm } from '../../core/ui/useConfirm';
import { hasUnsentRecoveryJobs } from '../assets/recovery';
import { hasUnsentRecordings } from '../segments/leftBehind';
import { useRecorderStore } from './recorderStore';

/**
 * Signs out and leads to the sign-in page. It clears the recordings on this device, so it asks first while there are any that
 * exist nowhere else. The view places the returned question in its output.
 */
export function useSignOut(): [signOut: () => Promise<void>, question: ReactNode] {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const [confirm, question] = useConfirm();

  async function signOut() {
    const agreed =
      !(await wouldLoseRecordings()) ||
      (await confirm({
        title: t('userMenu.logoutUnsentTitle'),
        description: t('userMenu.logoutUnsentText'),
        confirmLabel: t('userMenu.logoutUnsentConfirm'),
        danger: true,
      }));
    if (!agreed) return;
    const signedOut = useAuthStore.getState().signOut();
    // At once: telling the service may take a while, and the next user may sign in meanwhile.
    void navigate(routes.login, { replace: true });
    await signedOut;
  }

  return [signOut, question];
}

async function wouldLoseRecordings(): Promise<boolean> {
  const { recording, starting, stopping, saving } = useRecorderStore.getState();
  return (
    recording ||
    starting ||
    stopping ||
    saving ||
    (await hasUnsentRecoveryJobs()) ||
    (await hasUnsentRecordings())
  );
}
