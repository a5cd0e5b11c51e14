import { appConfig } from '../../../core/config/buildConfig';
import { routes } from '../../../core/routes';

/** WeChat's page with the code to scan. It leads back to the callback page at `redirectOrigin`. */
export function buildWechatQrLoginUrl(appId: string, redirectOrigin: string, state: string): string {
  if (!appId) throw new Error('Wechat app id is required');
  if (!state) throw new Error('Wechat OAuth state is required');
  const query = new URLSearchParams({
    appid: appId,
    redirect_uri: redirectOrigin.replace(/\/+$/, '') + routes.authCallback,
    response_type: 'code',
    scope: 'snsapi_login',
    state,
  });
  return `${appConfig.wechatOrigin}/connect/qrconnect?${query}#wechat_redirect`;
}
