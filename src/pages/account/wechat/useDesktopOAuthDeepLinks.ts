import { useEffect, useEffectEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { useAuthStore } from '../../../core/auth/authStore';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { deepLinkBridge } from '../../../core/platform/desktopBridge';
import { useToast } from '../../../core/ui/toast';
import { completeWechatSignIn } from './completeSignIn';
import { matchDesktopOAuthDeepLink } from './desktopDeepLink';

/** Completes in the desktop app what its user confirmed to WeChat in the system's browser. */
export function useDesktopOAuthDeepLinks(): void {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const showToast = useToast();

  const takePendingLinks = useEffectEvent(async () => {
    const links = (await deepLinkBridge()?.takePending()) ?? [];
    // Only one sign-in is ever waited for, so the first match is the last.
    for (const link of links) {
      const answer = matchDesktopOAuthDeepLink(link);
      if (!answer) continue;
      try {
        if (answer.intent === 'login') await completeWechatSignIn(answer.code, navigate);
        else {
          await useAuthStore.getState().bindWechat(answer.code);
          showToast(t('settings.wechatBoundToast'));
        }
      } catch (failure) {
        showToast(apiErrorMessage(failure), 'error');
      }
      return;
    }
  });

  useEffect(() => {
    void takePendingLinks();
    return deepLinkBridge()?.onPending(() => void takePendingLinks());
  }, []);
}
