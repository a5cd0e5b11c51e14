import { publicSiteOrigin } from '../../../core/config/accessors';
import { appConfig } from '../../../core/config/buildConfig';
import { isDesktopShell } from '../../../core/platform/desktopBridge';
import { createDesktopOAuthState, createWebOAuthState } from './oauthState';
import { buildWechatQrLoginUrl } from './qrLogin';

/** Opens WeChat's page: in place of this one, or from the desktop app in the system's browser. */
export function startWechatSignIn(): void {
  const { wechatAppId } = appConfig;
  if (isDesktopShell()) {
    const address = buildWechatQrLoginUrl(wechatAppId, publicSiteOrigin(), createDesktopOAuthState());
    window.open(address, '_blank', 'noopener,noreferrer');
  } else location.assign(buildWechatQrLoginUrl(wechatAppId, location.origin, createWebOAuthState()));
}
