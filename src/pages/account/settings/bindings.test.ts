/*
 * Checks which ways to sign in count as bound to an account and which can still be added. Both
 * tests filter the same `providers` array, so the expected lists must keep its order.
 */
import { expect, test } from 'vitest';
import type { AuthConfigRecord, ProviderCapabilityRecord, UserRecord } from '../../../api/records/account';
import { canBind, isBound, type Provider } from './bindings';

const providers: Provider[] = ['phone', 'email', 'wechat'];

test.each<[string, Partial<UserRecord>, Provider[]]>([
  [
    'its list of bindings holds over the rest',
    { auth_bindings: [{ provider: 'phone', issuer: '' }] },
    ['phone'],
  ],
  ['without a list, by what it carries', { wechat_bound: true }, ['phone', 'email', 'wechat']],
  ['a made-up address is none', { email: '1@phone.example' }, ['phone']],
])('what an account has: %s', (_, account, expected) => {
  // An account with a phone and a real address but no list of bindings; each case overrides part
  // of it. In the first case the address is still there, yet only the phone counts, because a list
  // that isn't empty decides alone.
  const user = {
    email: 'maya@hutbound.example',
    phone: '13900000000',
    wechat_bound: false,
    auth_bindings: [],
    ...account,
  } as unknown as UserRecord;
  expect(providers.filter((provider) => isBound(user, provider, '@phone.example'))).toEqual(expected);
});

test('phone and e-mail are offered only where a code can be delivered', () => {
  const capability = { binding_enabled: true, code_delivery_enabled: false } as ProviderCapabilityRecord;
  const config = {
    provider_capabilities: [
      { ...capability, provider: 'phone' },
      { ...capability, provider: 'email', code_delivery_enabled: true },
      { ...capability, provider: 'wechat' },
    ],
  } as AuthConfigRecord;
  // The phone drops out for want of code delivery, while WeChat stays because it needs none.
  expect(providers.filter((provider) => canBind(config, provider))).toEqual(['email', 'wechat']);
  expect(canBind(null, 'email')).toBe(false);
});
