// What signed-in users do with their own account: name, picture, password, and further ways to sign in.
import { randomBytes } from 'node:crypto';
import * as oauth from '../../src/schema/gen/parlevo/v1/oauth_pb';
import * as schema from '../../src/schema/gen/parlevo/v1/user_pb';
import type { Caller } from '../core/access';
import { Failure } from '../core/errors';
import type { Service } from '../pieces';
import { readEmail, readPhone, readUsername } from './addresses';
import type { Codes, GivenCode } from './codes';
import type { Guesses } from './guesses';
import { checkNewPassword, hashPassword, passwordMatches } from './passwords';
import type { TokenPair } from './sessions';
import type { Wechat } from './wechat';

/** By how the file begins. */
const avatarTypes: [beginning: RegExp, type: string][] = [
  [/^\xff\xd8\xff/, 'image/jpeg'],
  [/^\x89PNG\r\n/, 'image/png'],
  // Sound and films begin like it, but for the last word.
  [/^RIFF.{4}WEBP/s, 'image/webp'],
];
const avatarMostBytes = 2 * 1024 * 1024;

/** An administrator who looks at an account must not leave with a key to it. */
function requireOwner({ impersonated }: Caller): void {
  // A token for impersonation carries the user's id with the administrator's session, so userId
  // alone can't tell the two apart.
  if (impersonated)
    throw new Failure(
      'forbidden',
      'ACCOUNT_OWNER_REQUIRED',
      'Only the account owner can change the sign-in methods.',
    );
}

/** Signs out everywhere; the caller goes on with the answer. */
export async function replacePassword(
  { database, users, sessions }: Service,
  userId: number,
  password: string,
): Promise<TokenPair> {
  // Hashing has to be awaited, and the transaction runs its callback in one go, so the hash must
  // be ready before it begins.
  const passwordHash = await hashPassword(password);
  return database.transaction(() => {
    users.change(userId, { passwordHash });
    // Before start, or the new session would be ended along with the old ones.
    sessions.endAll(userId);
    return sessions.start(userId);
  })();
}

/**
 * The routes that touch a password or a way to sign in call requireOwner before anything else.
 * Name and picture can also be changed while an administrator impersonates the user.
 */
export function addOwnAccount(
  service: Service,
  { codes, guesses, wechat }: { codes: Codes; guesses: Guesses; wechat: Wechat },
): void {
  const { objects, users } = service;
  const { route, asyncRoute } = service.routes;

  route(
    'GET /users/me',
    { request: schema.GetMeRequestSchema, response: schema.GetMeResponseSchema },
    ({ caller, origin }) => ({ user: users.toMessage(caller.userId, origin) }),
  );

  route(
    'PATCH /users/me',
    { request: schema.UpdateMeRequestSchema, response: schema.UpdateMeResponseSchema },
    ({ request, caller, origin }) => {
      // A missing name leaves the old one alone; an empty one is refused by readUsername.
      if (request.username !== undefined)
        users.change(caller.userId, { username: readUsername(request.username) });
      return { user: users.toMessage(caller.userId, origin) };
    },
  );

  asyncRoute(
    'PUT /users/me/avatar',
    {
      request: schema.UpdateMyAvatarRequestSchema,
      response: schema.UpdateMyAvatarResponseSchema,
      // Base64 takes a third more than the picture.
      bodyLimit: 1.5 * avatarMostBytes,
    },
    async ({ request, caller, origin }) => {
      // Latin-1 turns each byte into the one character with the same number, so the patterns can
      // match bytes. Twelve are enough for the longest: RIFF, four bytes of any value, then WEBP.
      const beginning = Buffer.from(request.data.subarray(0, 12)).toString('latin1');
      const contentType = avatarTypes.find(([pattern]) => pattern.test(beginning))?.[1];
      if (!contentType || request.data.length > avatarMostBytes)
        throw new Failure('invalid', 'AVATAR_INVALID', 'Choose a JPEG, PNG or WebP image of up to 2 MB.');
      // A new address for each picture: browsers keep the old one for ever.
      const key = `avatars/${caller.userId}-${randomBytes(8).toString('hex')}`;
      // Written before the account names it, and the earlier picture goes last: a failure on the
      // way may leave an unused object, but not an account whose picture is gone.
      await objects.write(key, contentType, request.data);
      // Read only after the wait for the write. Of two uploads at once, the later to get here then
      // finds the key of the other and removes that picture too.
      const { avatarKey: earlier } = users.get(caller.userId);
      users.change(caller.userId, { avatarKey: key });
      if (earlier) objects.remove(earlier);
      return { user: users.toMessage(caller.userId, origin) };
    },
  );

  asyncRoute(
    'POST /auth/password/change',
    { request: schema.ChangePasswordRequestSchema, response: schema.ChangePasswordResponseSchema },
    async ({ request, caller }) => {
      requireOwner(caller);
      // Before takeTurn, so that a new password of the wrong length doesn't count as a try.
      checkNewPassword(request.newPassword);
      // Tries are counted by user id and session, apart from those for codes, which are counted by
      // address.
      const guessed = String(caller.userId);
      // Comes before the costly hash, so a flood is refused without computing it. A wrong password
      // leaves the count standing, as forget is reached only by a right one.
      await guesses.takeTurn(guessed, caller.sessionId);
      if (!(await passwordMatches(request.currentPassword, users.get(caller.userId).passwordHash)))
        throw new Failure('invalid', 'AUTH_PASSWORD_WRONG', 'The current password is incorrect.');
      guesses.forget(guessed, caller.sessionId);
      return { tokens: await replacePassword(service, caller.userId, request.newPassword) };
    },
  );

  asyncRoute(
    'POST /auth/oauth/bind',
    { request: oauth.BindOAuthIdentityRequestSchema, response: oauth.BindOAuthIdentityResponseSchema },
    async ({ request, caller, origin }) => {
      requireOwner(caller);
      // The argument is evaluated first: if spendCode raises, nothing is bound.
      users.bind(caller.userId, wechat.spendCode(request));
      return { user: users.toMessage(caller.userId, origin) };
    },
  );

  asyncRoute(
    'POST /auth/phone/bind',
    { request: oauth.BindPhoneRequestSchema, response: oauth.BindPhoneResponseSchema },
    async ({ request, caller, origin }) => {
      requireOwner(caller);
      // The code is looked up under this form, so +86 138 0000 0000 and 13800000000 find the same
      // one.
      const phone = readPhone(request.phone);
      // Without a verificationId, verify compares only the code itself, its age and its purpose.
      const given: GivenCode = {
        address: phone,
        scene: 'phone',
        stranger: caller.sessionId,
        code: request.code,
      };
      // If bind raises, the transaction rolls back and the code stays unspent.
      await codes.redeem(given, () => users.bind(caller.userId, { provider: 'phone', identifier: phone }));
      return { user: users.toMessage(caller.userId, origin) };
    },
  );

  asyncRoute(
    'POST /auth/email/bind',
    { request: oauth.BindEmailRequestSchema, response: oauth.BindEmailResponseSchema },
    async ({ request, caller, origin }) => {
      requireOwner(caller);
      const { code, verificationId } = request;
      const given: GivenCode = {
        address: readEmail(request.email),
        scene: 'bind',
        stranger: caller.sessionId,
        code,
        verificationId,
      };
      checkNewPassword(request.password);
      // Called first so that a wrong code raises before the slow hash is made. It doesn't spend
      // the code, which redeem still needs.
      await codes.check(given);
      const passwordHash = await hashPassword(request.password);
      // Verifies once more, since the code may have expired or been spent during the hashing.
      // Address, password and the spending of the code then take effect together or not at all.
      await codes.redeem(given, () => {
        users.bind(caller.userId, { provider: 'email', identifier: given.address });
        users.change(caller.userId, { passwordHash });
      });
      return { user: users.toMessage(caller.userId, origin) };
    },
  );
}
