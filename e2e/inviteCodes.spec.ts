// Registration where the service asks for invite codes.
import { clientOf } from '../service/testing';
import { administrator, expect, test } from './support/service';

// Set for the whole file, so both tests meet a service that asks for codes.
test.use({ serviceSettings: { inviteRequired: true } });

test('a new phone needs an unused invite code, and what was typed stays until it has one', async ({
  page,
  service,
}) => {
  const { call, codeSentTo } = clientOf(service.origin);
  const { body: signedIn } = await call('POST /auth/login', administrator);
  // Issuing codes takes the administrator's access token, hence the sign-in before it.
  const issued = await call('POST /admin/invites:batchCreate', { count: 2 }, signedIn.tokens.accessToken);
  const [used, unused] = issued.body.codes.map(({ code }: { code: string }) => code);
  await call('POST /auth/sms-code', { phone: '13811110000' });
  // Signing up another phone spends the first code, which leaves one used and one unused for the
  // form.
  await call('POST /auth/sms-login', {
    phone: '13811110000',
    code: await codeSentTo('13811110000'),
    invite_code: used,
  });

  await page.goto('/login');
  await page.getByRole('button', { name: 'Use phone number' }).click();
  await page.getByLabel('Phone').fill('13811112222');
  await page.getByRole('button', { name: 'Send code' }).click();
  // Waiting for this message makes sure the request has been answered before the code is looked
  // up.
  await expect(page.getByText('Verification code sent')).toBeVisible();
  await page.getByLabel('Verification code').fill(await codeSentTo('13811112222'));
  // The field appears only after the service has refused a sign-up without a code.
  await expect(page.getByLabel('Invite code')).toBeHidden();
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('An invite code is required to sign up');
  await expect(page.getByLabel('Invite code')).toBeFocused();

  // Typed without a click, which works only because the refusal put the focus into the field. The
  // lower case checks that a used code is turned down in that spelling too.
  await page.keyboard.type(used.toLowerCase());
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('That invite code is invalid or already used');

  // The hint belongs to that field; a form without it has to name its own failures.
  await page.getByRole('button', { name: 'Use email and password' }).click();
  await page.getByLabel('Email').fill('nobody@example.com');
  await page.getByLabel('Password').fill('wrong');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toContainText('password is incorrect');

  await page.getByRole('button', { name: 'Use phone number' }).click();
  // Only the invite code is filled in. Phone number and verification code must have survived two
  // refusals and the change to the other form and back, and the service must still accept that
  // same verification code.
  await page.getByLabel('Invite code').fill(unused);
  await page.keyboard.press('Enter');
  // Text in an input does not count for `getByText`, so the number typed into the form cannot
  // satisfy this.
  await expect(page.getByText('13811112222', { exact: true })).toBeVisible();
});

test('asked for with one number, the invite code keeps nobody out who has an account with another', async ({
  page,
  service,
}) => {
  const { call, codeSentTo } = clientOf(service.origin);
  // Made directly in the service, so this number has an account without ever having used an invite
  // code.
  service.users.create('Mei', null, [{ provider: 'phone', identifier: '13811114444' }]);
  await page.goto('/login');
  await page.getByRole('button', { name: 'Use phone number' }).click();
  // The first number is unknown and brings up the invite field. The second must get in though that
  // field was never filled.
  for (const phone of ['13811113333', '13811114444']) {
    await call('POST /auth/sms-code', { phone });
    await page.getByLabel('Phone').fill(phone);
    await page.getByLabel('Verification code').fill(await codeSentTo(phone));
    await page.keyboard.press('Enter');
    // Waits for the refusal before the next number is typed; otherwise the late answer could fall
    // into the second attempt.
    if (phone === '13811113333') await expect(page.getByLabel('Invite code')).toBeFocused();
  }
  await expect(page.getByText('Mei', { exact: true })).toBeVisible();
});
