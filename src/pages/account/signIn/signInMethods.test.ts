/*
 * Checks which sign-in methods follow from the server's capabilities. The helper `offered` builds
 * a configuration around the rows of a case and turns the result into one string of method names,
 * so the expected strings depend on the order of the result's keys.
 */
import { expect, test } from 'vitest';
import type { ProviderCapabilityRecord } from '../../../api/records/account';
import { signInMethods } from './signInMethods';

const nothing = {
  login_enabled: false,
  registration_enabled: false,
  binding_enabled: false,
  code_delivery_enabled: false,
};
const everything = {
  login_enabled: true,
  registration_enabled: true,
  binding_enabled: true,
  code_delivery_enabled: true,
};

/**
 * SMS and WeChat are on in the older `providers` switches throughout, so a case where they are
 * missing shows that something else turned them off.
 */
function offered(capabilities: Record<string, Partial<ProviderCapabilityRecord>>, wechatCanReturn = true) {
  const methods = signInMethods(
    {
      edition: 'test',
      invite_required: false,
      providers: { sms: true, wechat: true, feishu: false },
      provider_capabilities: Object.entries(capabilities).map(([provider, capability]) => ({
        provider,
        ...nothing,
        ...capability,
      })),
    },
    wechatCanReturn,
  );
  return Object.entries(methods)
    .filter(([, available]) => available)
    .map(([name]) => name)
    .join(' ');
}

// In the third case the empty WeChat row turns it off despite its older switch, and e-mail
// registration falls away because no code can be delivered.
test.each([
  ['no rows: the older switches, and e-mail without codes', {}, 'sms email wechat'],
  [
    'everything',
    { phone: everything, email: everything, wechat: everything },
    'sms email wechat registration passwordReset',
  ],
  [
    'no way to deliver codes',
    {
      phone: { login_enabled: true },
      email: { login_enabled: true, registration_enabled: true },
      wechat: {},
    },
    'email',
  ],
  [
    'registration alone',
    { phone: {}, email: { registration_enabled: true, code_delivery_enabled: true }, wechat: {} },
    'registration',
  ],
])('%s', (_case, capabilities, methods) => expect(offered(capabilities)).toBe(methods));

// Phone and e-mail have no row here, so they fall back one by one even though WeChat has its own.
test('WeChat is offered only where its page can lead back', () =>
  expect(offered({ wechat: everything }, false)).toBe('sms email'));
