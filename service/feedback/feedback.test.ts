/*
 * Follows feedback through a running test service, from a user's sending it to an administrator's
 * answer. Refused messages come first, so the total of 2 later also proves that they weren't
 * stored.
 */
import { expect, test } from 'vitest';
import { startTestService } from '../testing';

test('feedback reaches the administrators, who answer for what becomes of it', async () => {
  const service = await startTestService();
  const administrator = await service.signIn();
  const user = await service.signIn('13900000001');
  const send = (content: string) =>
    service.call(
      'POST /feedback',
      { category: 'FEEDBACK_CATEGORY_BUG', content, page: '/' },
      user.accessToken,
    );

  expect((await send(' ')).status).toBe(400);
  // 40,000 bytes of content exceed the route's limit of 32 * 1024 = 32,768.
  expect((await send('!'.repeat(40_000))).status).toBe(413);
  await send('The clock is late');
  const { id } = (await send('It crashed')).body.feedback;
  expect((await service.call('GET /admin/feedback', undefined, user.accessToken)).status).toBe(403);

  const list = async (query = '') =>
    (await service.call(`GET /admin/feedback${query}`, undefined, administrator.accessToken)).body;
  // With a limit of 1 only the newest is listed, while the total still counts both.
  expect(await list('?limit=1')).toMatchObject({
    items: [{ content: 'It crashed', phone: '13900000001', status: 'FEEDBACK_STATUS_NEW' }],
    pageInfo: { total: 2 },
  });
  const change = { status: 'FEEDBACK_STATUS_DONE', handle_note: 'Fixed' };
  await service.call(`POST /admin/feedback/${id}:update`, change, administrator.accessToken);
  expect((await list('?status=FEEDBACK_STATUS_DONE')).items).toMatchObject([
    { id, handleNote: 'Fixed', handledBy: String(administrator.userId) },
  ]);
  await service.close();
});
