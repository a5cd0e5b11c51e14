import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { tokenUserId } from '../../core/http/tokens';
import { routes } from '../../core/routes';
import { useConfirm } from '../../core/ui/useConfirm';
import { hasDrafts } from '../../core/unsaved/drafts';
import { isAnyTabAt } from '../../core/unsaved/workInTabs';
import { isPageNeeded } from '../../core/util/leaving';
import { hasUnsentRecoveryJobs } from '../assets/recovery';
import { hasUnsentRecordings } from '../segments/leftBehind';

/** What the user is told of each kind of loss, the gravest first. */
const warnings = {
  recordings: { title: 'userMenu.logoutUnsentTitle', text: 'userMenu.logoutUnsentText' },
  saving: { title: 'userMenu.logoutUnsavedTitle', text: 'userMenu.logoutSavingText' },
  drafts: { title: 'userMenu.logoutUnsavedTitle', text: 'userMenu.logoutDraftText' },
} as const;

type Loss = keyof typeof warnings;

/**
 * Signs out and leads to the sign-in page. What the user hasn't saved yet is then deleted, in all tabs, so it asks first while
 * there is anything. The view places the returned question in its output.
 */
export function useSignOut(): [signOut: () => Promise<void>, question: ReactNode] {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const [confirm, question] = useConfirm();

  async function mayDelete(): Promise<boolean> {
    let agreed: Loss[] = [];
    for (;;) {
      const losses = await findLosses();
      if (losses.every((loss) => agreed.includes(loss))) return true;
      const isConfirmed = await confirm({
        title: t(warnings[losses[0]!].title),
        description: losses.map((loss) => t(warnings[loss].text)).join('\n'),
        confirmLabel: t('userMenu.logoutUnsentConfirm'),
        danger: true,
      });
      if (!isConfirmed) return false;
      // Before he answered, he may have begun a recording in another tab.
      agreed = losses;
    }
  }

  async function signOut() {
    if (!(await mayDelete())) return;
    const signedOut = useAuthStore.getState().signOut();
    // At once: telling the service may take a while, and the next user may sign in meanwhile.
    void navigate(routes.login, { replace: true });
    await signedOut;
  }

  return [signOut, question];
}

async function findLosses(): Promise<Loss[]> {
  const userId = tokenUserId();
  if (userId === null) return [];
  const isThere: Record<Loss, boolean> = {
    recordings:
      isPageNeeded('recording') ||
      (await isAnyTabAt('recording', userId)) ||
      (await hasUnsentRecoveryJobs(userId)) ||
      (await hasUnsentRecordings(userId)),
    saving: isPageNeeded('saving') || (await isAnyTabAt('saving', userId)),
    drafts: hasDrafts(userId),
  };
  return (Object.keys(warnings) as Loss[]).filter((loss) => isThere[loss]);
}
