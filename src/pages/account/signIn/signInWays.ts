// The ways into an account: what the sign-in page can show.
import type { SignInMethods } from './signInMethods';

export type ChosenWay = 'sms' | 'account' | 'register' | 'reset';
/** "bind-phone" completes a sign-in with WeChat, and holds over whatever was chosen. */
export type Way = ChosenWay | 'bind-phone';

/** The way by SMS, where there is one, unless the user has chosen another. */
export function shownWay(chosen: ChosenWay | undefined, offered: SignInMethods | undefined): ChosenWay {
  if (chosen && chosen !== 'sms') return chosen;
  return offered?.sms === false ? 'account' : 'sms';
}

export const titles = {
  sms: 'login.welcomeBack',
  account: 'login.welcomeBack',
  register: 'login.registerTitle',
  reset: 'login.resetTitle',
  'bind-phone': 'wechatBind.title',
} as const satisfies Record<Way, string>;

export const submitTexts = {
  sms: 'login.signIn',
  account: 'login.signIn',
  register: 'login.registerSubmit',
  reset: 'login.resetSubmit',
  'bind-phone': 'wechatBind.submit',
} as const satisfies Record<Way, string>;
