// Which ways to sign in an account has, and which it can still get.
import type { AuthConfigRecord, UserRecord } from '../../../api/records/account';

export type Provider = 'phone' | 'email' | 'wechat';

export function isBound(user: UserRecord, provider: Provider, placeholderEmailSuffix: string): boolean {
  if (user.auth_bindings.length > 0)
    return user.auth_bindings.some((binding) => binding.provider === provider);
  switch (provider) {
    case 'phone':
      return Boolean(user.phone);
    case 'email':
      return user.email !== '' && !user.email.endsWith(placeholderEmailSuffix);
    case 'wechat':
      return user.wechat_bound;
  }
}

/** Nothing is offered while the configuration is unknown. */
export function canBind(config: AuthConfigRecord | null, provider: Provider): boolean {
  const capability = config?.provider_capabilities.find((one) => one.provider === provider);
  if (!capability?.binding_enabled) return false;
  return provider === 'wechat' || capability.code_delivery_enabled;
}
