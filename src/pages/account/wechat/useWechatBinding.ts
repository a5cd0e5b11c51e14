// Links WeChat to the signed-in account. Its page with the code to scan opens in a second window, so that this one stays as it
// is; that window comes back to the callback page, which tells this one and closes.
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuthStore } from '../../../core/auth/authStore';
import { appConfig } from '../../../core/config/buildConfig';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { useToast } from '../../../core/ui/toast';
import { isWechatBindCallbackMessage, wechatBindStorageKey } from './bindCallback';
import { consumeWebOAuthState, createWechatBindState } from './oauthState';
import { buildWechatQrLoginUrl } from './qrLogin';

const windowFeatures = 'popup,width=600,height=680';
/** How soon the page sees that the user has closed the window. */
const closedCheckMs = 1000;

interface WechatBinding {
  /** The window with the code is open. */
  isWaiting: boolean;
  /** Again, when the user has lost the window. */
  start: () => void;
}

export function useWechatBinding(): WechatBinding {
  const { t } = useTranslation();
  const showToast = useToast();
  const [isWaiting, setWaiting] = useState(false);
  const end = useRef<() => void>(undefined);
  useEffect(() => () => end.current?.(), []);

  function start(): void {
    end.current?.();
    let state: string;
    let address: string;
    try {
      state = createWechatBindState();
      address = buildWechatQrLoginUrl(appConfig.wechatAppId, location.origin, state);
    } catch {
      return showToast(t('login.oauthStateUnavailable'), 'error');
    }
    const opened = window.open(address, '_blank', windowFeatures);
    if (!opened) return showToast(t('settings.wechatPopupBlocked'), 'error');
    setWaiting(true);
    const stopWaiting = awaitAnswer(opened, state, (code, answered) => void link(code, answered));
    const timer = setInterval(() => setWaiting(!opened.closed), closedCheckMs);
    end.current = () => {
      stopWaiting();
      clearInterval(timer);
      opened.close();
      setWaiting(false);
    };
  }

  async function link(code: string, state: string): Promise<void> {
    end.current?.();
    if (!consumeWebOAuthState(state)) return showToast(t('settings.wechatBindInvalid'), 'error');
    try {
      await useAuthStore.getState().bindWechat(code);
      showToast(t('settings.wechatBoundToast'));
    } catch (failure) {
      showToast(apiErrorMessage(failure), 'error');
    }
  }

  return { isWaiting, start };
}

/**
 * The answer comes on two ways, since browsers may cut either: from the window itself, and by a channel that has the state for
 * its name. The first one counts.
 */
function awaitAnswer(
  opened: Window,
  expectedState: string,
  onAnswer: (code: string, state: string) => void,
): () => void {
  const listening = new AbortController();
  const receive = (message: unknown) => {
    if (!listening.signal.aborted && isWechatBindCallbackMessage(message))
      onAnswer(message.code, message.state);
  };
  addEventListener(
    'message',
    ({ origin, source, data }) => {
      if (origin === location.origin && source === opened) receive(data);
    },
    { signal: listening.signal },
  );
  const channel = openChannel(wechatBindStorageKey(expectedState));
  channel?.addEventListener('message', ({ data }) => receive(data));
  return () => {
    listening.abort();
    channel?.close();
  };
}

/** None where the browser forbids this site to keep anything. */
function openChannel(name: string): BroadcastChannel | undefined {
  try {
    return new BroadcastChannel(name);
  } catch {
    return undefined;
  }
}
