// Signing in and out, registering, and forgotten passwords: what works without being signed in.
import * as oauth from '../../src/schema/gen/parlevo/v1/oauth_pb';
import * as schema from '../../src/schema/gen/parlevo/v1/user_pb';
import type { FastifyReply } from 'fastify';
import { Failure } from '../core/errors';
import type { Service } from '../pieces';
import { readEmail, readPhone, readUsername } from './addresses';
import type { Browsers } from './browsers';
import type { Codes, CodeScene, GivenCode } from './codes';
import type { Guesses } from './guesses';
import { replacePassword } from './ownAccount';
import { checkNewPassword, hashPassword, passwordMatches } from './passwords';
import type { TokenPair } from './sessions';
import type { Identity, UserRow } from './users';
import type { Wechat } from './wechat';

const { EmailCodeScene } = oauth;

/**
 * Partial on purpose: a scene without an entry gives undefined, and the send-code call below turns
 * that into AUTH_CODE_SCENE_INVALID instead of sending anything.
 */
const codeScenes: Partial<Record<oauth.EmailCodeScene, CodeScene>> = {
  [EmailCodeScene.REGISTER]: 'register',
  [EmailCodeScene.BIND]: 'bind',
  [EmailCodeScene.RESET_PASSWORD]: 'reset_password',
};

interface SignInTools {
  codes: Codes;
  guesses: Guesses;
  browsers: Browsers;
  wechat: Wechat;
}

export function addSignIn(service: Service, { codes, guesses, browsers, wechat }: SignInTools): void {
  const { sessions, users, invites, settings } = service;
  const { route, asyncRoute } = service.routes;

  // A function and not a constant, because the answer changes while the service runs. With the
  // setting on and no accounts it is false, so the first account needs no invite; once that
  // account exists it is true.
  const inviteRequired = () => settings.inviteRequired && !users.isEmpty();

  // Where nobody holds the identity yet, strangerOf gets undefined for the id; callers need no
  // branch of their own for unknown addresses.
  const strangerTo = (identity: Identity, reply: FastifyReply) =>
    browsers.strangerOf(reply, users.find(identity)?.id);

  // Shared last step of the calls that end in a fresh session: the browser is remembered for the
  // account, then the tokens are made. Call it only once the proof has been accepted, since it
  // checks nothing itself.
  function signIn(userId: number, reply: FastifyReply): TokenPair {
    browsers.remember(userId, reply);
    return sessions.start(userId);
  }

  /** For identities that are proven, in the transaction that spends the proof. */
  function register(
    account: { username: string; passwordHash: string | null; identities: Identity[] },
    inviteCode: string,
  ): UserRow {
    // The invite is checked before the account is made, because inviteRequired() looks at whether
    // there are accounts: after users.create the very first account would suddenly need a code.
    // invites.use has to come last, as it needs the new id.
    const code = inviteCode.trim();
    invites.check(code, inviteRequired());
    const user = users.create(account.username, account.passwordHash, account.identities);
    invites.use(code, user.id);
    return user;
  }

  /** The account of a phone number, made if there is none; `more` is bound to it as well. */
  function userByPhone(
    { phone, code, inviteCode }: { phone: string; code: string; inviteCode: string },
    reply: FastifyReply,
    more: Identity[] = [],
  ): Promise<UserRow> {
    // The normalised number is used for the lookup, the code and a new account's username alike,
    // so one phone cannot end up under two spellings.
    const identity: Identity = { provider: 'phone', identifier: readPhone(phone) };
    const stranger = strangerTo(identity, reply);
    return codes.redeem({ address: identity.identifier, scene: 'phone', stranger, code }, () => {
      // The invite code matters only on the right of the ??: someone who already has an account
      // can sign in with a worthless one or none.
      const user =
        users.find(identity) ??
        register({ username: identity.identifier, passwordHash: null, identities: [identity] }, inviteCode);
      // bind returns quietly when the identity is already this account's, but raises when it
      // belongs to someone else or the account has another of that kind. Being inside the
      // callback, that failure ends the redeeming as well.
      for (const another of more) users.bind(user.id, another);
      return user;
    });
  }

  route(
    'GET /auth/config',
    {
      request: schema.GetAuthConfigRequestSchema,
      response: schema.GetAuthConfigResponseSchema,
      for: 'anyone',
    },
    () => {
      // Spread into each provider below. Exceptions have to stand after the spread, as with
      // codeDeliveryEnabled for WeChat, or the spread would set them back to true.
      const everything = {
        loginEnabled: true,
        registrationEnabled: true,
        bindingEnabled: true,
        codeDeliveryEnabled: true,
      };
      return {
        edition: 'local',
        providers: { sms: true, wechat: true, feishu: false },
        inviteRequired: inviteRequired(),
        providerCapabilities: [
          { provider: 'phone', ...everything },
          { provider: 'email', ...everything },
          {
            provider: 'wechat',
            ...everything,
            codeDeliveryEnabled: false,
            registrationBindingProvider: 'phone',
          },
        ],
      };
    },
  );

  asyncRoute(
    'POST /auth/login',
    { request: schema.LoginRequestSchema, response: schema.LoginResponseSchema, for: 'anyone' },
    async ({ request }, reply) => {
      const address = readEmail(request.email);
      const user = users.find({ provider: 'email', identifier: address });
      const stranger = browsers.strangerOf(reply, user?.id);
      // Counted before the password is looked at, and for unknown addresses too, so every guess
      // takes a turn whatever its outcome.
      await guesses.takeTurn(address, stranger);
      // The comparison also runs without an account or a stored hash, and each of these cases ends
      // in the same failure; the answer does not tell whether the address is registered. The check
      // of user comes last only so that it is defined from here on.
      if (!(await passwordMatches(request.password, user?.passwordHash)) || !user)
        throw new Failure('invalid', 'AUTH_CREDENTIALS_INVALID', 'The email or password is incorrect.');
      // Needs the same address and stranger as takeTurn, otherwise the turns of a successful
      // sign-in would stay on the count.
      guesses.forget(address, stranger);
      return { tokens: signIn(user.id, reply) };
    },
  );

  asyncRoute(
    'POST /auth/email/send-code',
    { request: oauth.SendEmailCodeRequestSchema, response: oauth.SendEmailCodeResponseSchema, for: 'anyone' },
    async ({ request }, reply) => {
      const address = readEmail(request.email);
      const scene = codeScenes[request.scene];
      if (!scene)
        throw new Failure('invalid', 'AUTH_CODE_SCENE_INVALID', 'The purpose of the code is missing.');
      const user = users.find({ provider: 'email', identifier: address });
      const stranger = browsers.strangerOf(reply, user?.id);
      // The second argument is false in one case only: a password reset for an address without an
      // account. Registering with an unknown address gives true. No failure is raised here for the
      // unknown address.
      return codes.send({ address, scene, stranger }, scene !== 'reset_password' || user !== undefined);
    },
  );

  asyncRoute(
    'POST /auth/email/register',
    {
      request: schema.RegisterWithEmailRequestSchema,
      response: schema.RegisterWithEmailResponseSchema,
      for: 'anyone',
    },
    async ({ request, origin }, reply) => {
      const { code, verificationId } = request;
      const identity: Identity = { provider: 'email', identifier: readEmail(request.email) };
      // Built once because check and redeem must be given exactly the same code, address and
      // scene.
      const given: GivenCode = {
        address: identity.identifier,
        scene: 'register',
        stranger: strangerTo(identity, reply),
        code,
        verificationId,
      };
      // Name and password are judged before the code is touched, so a typing mistake in them does
      // not cost the user the code.
      const username = readUsername(request.username);
      checkNewPassword(request.password);
      // Checked first so that no hash is computed for a wrong code. The hash is awaited outside
      // redeem, whose callback is synchronous and needs the finished value; redeem then gets the
      // code again, as things may have changed during the wait.
      await codes.check(given);
      const passwordHash = await hashPassword(request.password);
      const user = await codes.redeem(given, () => {
        // Only now, when the address is proven to be his own.
        if (users.find(identity))
          throw new Failure(
            'alreadyExists',
            'AUTH_ACCOUNT_EXISTS',
            'You already have an account with this email address. Sign in instead.',
          );
        return register({ username, passwordHash, identities: [identity] }, request.inviteCode);
      });
      return { user: users.toMessage(user.id, origin), tokens: signIn(user.id, reply) };
    },
  );

  asyncRoute(
    'POST /auth/sms-code',
    { request: schema.SendSMSCodeRequestSchema, response: schema.SendSMSCodeResponseSchema, for: 'anyone' },
    async ({ request }, reply) => {
      const address = readPhone(request.phone);
      const stranger = strangerTo({ provider: 'phone', identifier: address }, reply);
      // The one scene 'phone' covers both sms-login and oauth/complete, since both redeem through
      // userByPhone.
      return codes.send({ address, scene: 'phone', stranger });
    },
  );

  asyncRoute(
    'POST /auth/sms-login',
    { request: schema.SMSLoginRequestSchema, response: schema.SMSLoginResponseSchema, for: 'anyone' },
    async ({ request }, reply) => {
      // Registers as well: an unknown number gets an account here, provided that the invite code
      // passes.
      const user = await userByPhone(request, reply);
      return { tokens: signIn(user.id, reply) };
    },
  );

  asyncRoute(
    'POST /auth/refresh',
    { request: schema.RefreshRequestSchema, response: schema.RefreshResponseSchema, for: 'anyone' },
    async ({ request }) => {
      if (!request.refreshToken)
        throw new Failure('invalid', 'REQUEST_INVALID', 'The refresh token is missing.');
      return { tokens: sessions.refresh(request.refreshToken) };
    },
  );

  route(
    'POST /auth/logout',
    { request: schema.LogoutRequestSchema, response: schema.LogoutResponseSchema, for: 'anyone' },
    ({ request }) => {
      sessions.endByToken(request.refreshToken);
      return {};
    },
  );

  asyncRoute(
    'POST /auth/password/reset',
    { request: oauth.ResetPasswordRequestSchema, response: oauth.ResetPasswordResponseSchema, for: 'anyone' },
    async ({ request }, reply) => {
      const { code, verificationId } = request;
      const address = readEmail(request.email);
      // Comes before redeem so that a refused password leaves the code unspent for another try.
      checkNewPassword(request.newPassword);
      const identity: Identity = { provider: 'email', identifier: address };
      const stranger = strangerTo(identity, reply);
      // Here the callback's result is the account itself, looked up once the code is accepted. It
      // is undefined when nobody has the address, which is answered only after that.
      const user = await codes.redeem(
        { address, scene: 'reset_password', stranger, code, verificationId },
        () => users.find(identity),
      );
      if (!user) throw new Failure('notFound', 'USER_NOT_FOUND', 'This account does not exist.');
      // Done by hand because signIn is not used: the tokens come from replacePassword, and a
      // second session is not wanted.
      browsers.remember(user.id, reply);
      return { tokens: await replacePassword(service, user.id, request.newPassword) };
    },
  );

  asyncRoute(
    'POST /auth/oauth/login',
    { request: oauth.OAuthLoginRequestSchema, response: oauth.OAuthLoginResponseSchema, for: 'anyone' },
    async ({ request }, reply) => {
      // The WeChat code is used up here even if the person has no account yet. From then on the
      // ticket below carries the identity to oauth/complete.
      const identity = wechat.spendCode(request);
      const user = users.find(identity);
      if (user) return { result: { case: 'tokens' as const, value: signIn(user.id, reply) } };
      return {
        result: {
          case: 'onboarding' as const,
          value: {
            ...wechat.openTicket(identity),
            requiredBindingProvider: 'phone',
            inviteRequired: inviteRequired(),
          },
        },
      };
    },
  );

  asyncRoute(
    'POST /auth/oauth/complete',
    {
      request: oauth.CompleteOAuthLoginRequestSchema,
      response: oauth.CompleteOAuthLoginResponseSchema,
      for: 'anyone',
    },
    async ({ request }, reply) => {
      // Only read, not closed: a mistyped SMS code or a bad invite then leaves the ticket usable
      // until it expires.
      const identity = wechat.identityOfTicket(request.ticket);
      const proof = request.bindingProof?.proof;
      // Provider and kind of proof are separate fields of the request, so both must fit; the
      // second test also narrows proof.value to the type with a code.
      if (request.bindingProof?.provider !== 'phone' || proof?.case !== 'verificationCode')
        throw new Failure('invalid', 'AUTH_PROOF_INVALID', 'This sign-in needs a phone number.');
      const { identifier: phone, code } = proof.value;
      // The WeChat identity goes along as `more`, so it is bound to the phone's existing account
      // or to the one just made.
      const user = await userByPhone({ phone, code, inviteCode: request.inviteCode }, reply, [identity]);
      // Reached only when the account is found or made and the identity bound; after this the
      // ticket cannot be used again.
      wechat.closeTicket(request.ticket);
      return { tokens: signIn(user.id, reply) };
    },
  );
}
