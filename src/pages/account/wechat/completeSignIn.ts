import type { NavigateFunction } from 'react-router';
import { useAuthStore } from '../../../core/auth/authStore';
import { wantedPage } from '../../../core/auth/wantedPage';
import { routes } from '../../../core/routes';

/** How the sign-in page learns that a WeChat sign-in still lacks a phone number. */
export interface PhoneBindingRequest {
  wechatBindTicket: string;
}

/** Signs in with the code that WeChat handed back, or goes on to the form that binds a phone. */
export async function completeWechatSignIn(code: string, navigate: NavigateFunction): Promise<void> {
  const result = await useAuthStore.getState().loginWithWechat(code);
  if (result.kind === 'tokens') return navigate(wantedPage(), { replace: true });
  const request: PhoneBindingRequest = { wechatBindTicket: result.bindingTicket };
  return navigate(routes.login, { replace: true, state: request });
}
