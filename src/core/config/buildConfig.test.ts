/*
 * Checks `validateBuildConfig` by spreading small changes over one valid configuration, so that an
 * error can come only from what was changed.
 */
import { expect, it } from 'vitest';
import { validateBuildConfig, type BuildConfig } from './buildConfig';

const valid: BuildConfig = {
  target: 'browser',
  apiBasePath: '/api/v1',
  apiOrigin: 'https://api.parlevo.example',
  siteOrigin: 'https://parlevo.example',
  appVersion: '0.1.8',
  wechatAppId: 'wx1',
  wechatOrigin: 'https://wechat.example',
  placeholderEmailSuffix: '@phone.example',
};

it.each<[Partial<BuildConfig>, string]>([
  [{ apiBasePath: ' ' }, 'API base path is required'],
  [{ apiBasePath: 'api' }, 'API base path must be an absolute same-origin path'],
  [{ apiBasePath: '//host/api' }, 'API base path must be an absolute same-origin path'],
  [{ appVersion: '' }, 'App version is required'],
  [{ wechatAppId: ' ' }, 'Wechat app id is required'],
  [{ apiOrigin: '' }, 'API origin is required'],
  [{ apiOrigin: 'parlevo.example' }, 'API origin must be an absolute URL'],
  [{ siteOrigin: 'ftp://parlevo.example' }, 'Site origin must be http(s)'],
  [{ siteOrigin: 'https://parlevo.example/app' }, 'Site origin must be a bare origin without a path'],
  [{ siteOrigin: 'https://Parlevo.example' }, 'Site origin must be a bare origin without a path'],
  [{ apiOrigin: 'https://parlevo.example:443' }, 'API origin must be a bare origin without a path'],
  [{ apiOrigin: 'https://parlevo.example?a' }, 'API origin must be a bare origin without a path'],
  [{ apiBasePath: '', apiOrigin: '' }, 'API base path is required'],
])('refuses %j', (change, message) => {
  expect(() => validateBuildConfig({ ...valid, ...change })).toThrow(message);
});

it('stores paths and origins without trailing slashes', () => {
  // Trimming comes before the slashes are cut; the other way round, the space after "/api/v1//"
  // would shield them.
  const config = validateBuildConfig({
    ...valid,
    apiBasePath: ' /api/v1// ',
    apiOrigin: 'http://localhost:8787//',
  });
  expect(config).toMatchObject({ apiBasePath: '/api/v1', apiOrigin: 'http://localhost:8787' });
  // Cutting the slash leaves an empty text, and the fallback restores the root.
  expect(validateBuildConfig({ ...valid, apiBasePath: '/' }).apiBasePath).toBe('/');
});
