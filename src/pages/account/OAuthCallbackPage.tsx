// Where WeChat's page leads back to. Three may be waiting for the answer: the desktop app, another window that binds the
// account, or this tab itself; the state that comes back with the code says which.
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { apiErrorMessage } from '../../core/errors/apiError';
import { routes } from '../../core/routes';
import { SkinBrandMark } from '../../core/ui/BrandMark';
import { Button } from '../../core/ui/Button';
import { FullScreenSpinner } from '../../core/ui/FullScreenSpinner';
import { useToast } from '../../core/ui/toast';
import { makeWechatBindCallbackMessage, wechatBindStorageKey } from './wechat/bindCallback';
import { completeWechatSignIn } from './wechat/completeSignIn';
import { buildDesktopOAuthDeepLink } from './wechat/desktopDeepLink';
import { consumeWebOAuthState, isDesktopOAuthState, isWechatBindState } from './wechat/oauthState';

/** The waiting window needs the channel for as long as the message is on its way. */
const closingDelayMs = 50;

export function OAuthCallbackPage() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const showToast = useToast();
  const [{ code, state }] = useState(readAnswer);
  const appLink = code && isDesktopOAuthState(state) ? buildDesktopOAuthDeepLink(code, state) : undefined;
  const forOtherWindow = code !== '' && isWechatBindState(state);
  const handled = useRef(false);

  useEffect(() => {
    // The code is good for one use.
    if (handled.current) return;
    handled.current = true;
    // Out of the address bar and the history with it.
    history.replaceState(history.state, '', location.pathname);

    if (appLink) location.assign(appLink);
    else if (forOtherWindow) {
      if (!tellWaitingWindow(code, state)) void navigate(routes.settings, { replace: true });
    } else if (code && consumeWebOAuthState(state)) {
      completeWechatSignIn(code, navigate).catch((failure: unknown) => {
        showToast(apiErrorMessage(failure), 'error');
        void navigate(routes.login, { replace: true });
      });
    } else void navigate(routes.login, { replace: true });
  }, [appLink, forOtherWindow, code, state, navigate, showToast]);

  if (!appLink && !forOtherWindow)
    return (
      <main>
        <FullScreenSpinner />
      </main>
    );
  return (
    <main className="pv-hand-off">
      <SkinBrandMark size={56} />
      <p>{t('login.desktopHandoff')}</p>
      {appLink && <Button onClick={() => location.assign(appLink)}>{t('login.desktopOpenApp')}</Button>}
    </main>
  );
}

function readAnswer(): { code: string; state: string } {
  const query = new URLSearchParams(location.search);
  return { code: query.get('code') ?? '', state: query.get('state') ?? '' };
}

/** Whether anybody could be told; this window then closes. */
function tellWaitingWindow(code: string, state: string): boolean {
  const message = makeWechatBindCallbackMessage(code, state);
  let channel: BroadcastChannel | undefined;
  try {
    channel = new BroadcastChannel(wechatBindStorageKey(state));
    channel.postMessage(message);
  } catch {
    channel?.close();
    channel = undefined;
  }
  const opener = window.opener as Window | null;
  const openerWaits = opener !== null && !opener.closed;
  if (openerWaits) opener.postMessage(message, location.origin);
  if (!channel && !openerWaits) return false;
  setTimeout(() => {
    channel?.close();
    window.close();
  }, closingDelayMs);
  return true;
}
