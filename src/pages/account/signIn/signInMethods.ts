/*
 * Turns the service's auth configuration into the yes-or-no answers that decide what the sign-in
 * page offers.
 */
import type { AuthConfigRecord } from '../../../api/records/account';

export interface SignInMethods {
  sms: boolean;
  email: boolean;
  wechat: boolean;
  registration: boolean;
  passwordReset: boolean;
}

/** What the sign-in page offers. `wechatCanReturn`: WeChat's page can lead back to this client. */
export function signInMethods(
  { provider_capabilities: capabilities, providers }: AuthConfigRecord,
  wechatCanReturn: boolean,
): SignInMethods {
  // A provider that isn't listed comes out undefined, and each answer below has its own default
  // for that: SMS and WeChat fall back to the plain `providers` flags, registration and reset to
  // false.
  const [phone, email, wechat] = ['phone', 'email', 'wechat'].map((name) =>
    capabilities.find(({ provider }) => provider === name),
  );
  // Stays on unless the service explicitly switches it off.
  const emailSignIn = email?.login_enabled ?? true;
  return {
    sms: phone ? phone.login_enabled && phone.code_delivery_enabled : providers.sms,
    email: emailSignIn,
    wechat: wechatCanReturn && (wechat?.login_enabled ?? providers.wechat),
    registration: Boolean(email?.registration_enabled && email.code_delivery_enabled),
    passwordReset: Boolean(emailSignIn && email?.code_delivery_enabled),
  };
}
