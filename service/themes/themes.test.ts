/*
 * Runs the theme routes against a test service, once as the user who chooses themes and once as
 * the administrator who edits them. The small helpers build the calls, and the tests compare the
 * answers. Both tests share one service and its database, so the second starts from the choice
 * that the first one left behind, and their order matters.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { skinIds } from '../../src/core/ui/skinIds';
import { startTestService, type SignedIn, type TestService } from '../testing';

let service: TestService;
let administrator: SignedIn;
let user: SignedIn;

beforeAll(async () => {
  service = await startTestService();
  // Both sign-ins are the same call, so nothing but their order tells the accounts apart here. The
  // admin routes are called with the first one's token.
  administrator = await service.signIn();
  user = await service.signIn();
});
afterAll(() => service.close());

async function list(supported: readonly string[] = skinIds) {
  // The parameter is repeated once per id, which is how a list travels in a query.
  const query = supported.map((id) => `supportedThemeIds=${id}`).join('&');
  const { body } = await service.call(`GET /themes?${query}`, undefined, user.accessToken);
  const ids = body.offerings.map(({ theme }: { theme: { themeId: string } }) => theme.themeId);
  return { ids, settings: body.settings };
}

const choose = (settings: object) => service.call('PATCH /themes/settings', settings, user.accessToken);

const save = (theme: { themeId: string; [field: string]: unknown }, expectedVersion?: string) =>
  service.call(`PUT /admin/themes/${theme.themeId}`, { theme, expectedVersion }, administrator.accessToken);

test('a user is offered the skins that the client can draw, and keeps what was chosen', async () => {
  expect((await list()).ids).toEqual(skinIds);
  // The answer follows the stored sort order, not the order of the query, and an id without a row
  // drops out.
  expect((await list(['ink', 'default', 'unheard-of'])).ids).toEqual(['default', 'ink']);
  // Nobody has chosen yet, so there is no settings row and neither themeId nor updatedAt appears.
  expect((await list()).settings).toEqual({
    effectiveThemeId: 'default',
    appearance: 'THEME_APPEARANCE_SYSTEM',
  });

  await choose({ themeId: 'ink' });
  // Sends the appearance alone: the theme chosen one call earlier has to survive.
  const { body } = await choose({ appearance: 'THEME_APPEARANCE_DARK' });
  expect(body.settings).toMatchObject({
    themeId: 'ink',
    effectiveThemeId: 'ink',
    appearance: 'THEME_APPEARANCE_DARK',
  });
  expect((await choose({ themeId: 'unheard-of' })).status).toBe(404);
  // The choice stays stored while a client that can't draw it gets the default.
  expect((await list(['default'])).settings).toMatchObject({ themeId: 'ink', effectiveThemeId: 'default' });
});

test('administrators change themes, each on top of the version that they saw', async () => {
  const { body } = await service.call(
    'GET /admin/themes?includeInactive=true',
    undefined,
    administrator.accessToken,
  );
  const ink = body.themes.find(({ themeId }: { themeId: string }) => themeId === 'ink');
  // Spreads the whole theme, because a save replaces all editable fields and would not keep a
  // description that was left out.
  const withdrawn = { ...ink, name: 'Ink', active: false };
  const { body: saved } = await save(withdrawn, ink.version);
  expect(saved.theme).toMatchObject({ name: 'Ink', description: ink.description, version: '2' });
  // The first save raised the version from 1 to 2, so the same expected version no longer fits.
  expect((await save(withdrawn, ink.version)).body.code).toBe('THEME_VERSION_MISMATCH');

  await choose({ themeId: 'pumko' });
  expect((await choose({ themeId: 'ink' })).status).toBe(404);
  expect((await list()).ids).not.toContain('ink');
  // Leaving out active counts as withdrawing, which the default theme refuses.
  expect((await save({ themeId: 'default', name: 'Classic' }, '1')).status).toBe(400);

  expect((await save({ themeId: 'new-skin', name: 'New', active: true })).body.theme.version).toBe('1');
  // Without an expected version a save can only create. Now the theme has version 1, so the repeat
  // conflicts.
  expect((await save({ themeId: 'new-skin', name: 'New', active: true })).status).toBe(409);
  // The helpers read this variable at each call, so they reach the restarted service. Its start
  // must not bring the withdrawn skin back.
  service = await service.restart();
  expect((await list()).ids).not.toContain('ink');
});
