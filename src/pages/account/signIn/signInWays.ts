// The ways into an account: what the sign-in page can show.
import type { Language } from '../../../core/language/languages';
import type { SignInMethods } from './signInMethods';

export type ChosenWay = 'sms' | 'account' | 'register' | 'reset';
/** "bind-phone" completes a sign-in with WeChat, and holds over whatever was chosen. */
export type Way = ChosenWay | 'bind-phone';

/** What the user has chosen. Before that, Chinese readers begin with their phone: codes go to mainland China only. */
export function shownWay(
  chosen: ChosenWay | undefined,
  offered: SignInMethods | undefined,
  language: Language,
): ChosenWay {
  if (chosen && chosen !== 'sms') return chosen;
  const wantsPhone = chosen === 'sms' || language === 'zh' || offered?.email === false;
  return wantsPhone && offered?.sms !== false ? 'sms' : 'account';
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
