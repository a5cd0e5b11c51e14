// The operations for signing in and for the user's own account.
import { EmailCodeSceneSchema } from '../schema/gen/parlevo/v1/oauth_pb';
import { toBase64 } from './base64';
import {
  parseBindEmailResponse,
  parseBindOAuthIdentityResponse,
  parseBindPhoneResponse,
  parseChangePasswordResponse,
  parseCompleteOAuthLoginResponse,
  parseGetAuthConfigResponse,
  parseGetMeResponse,
  parseLoginResponse,
  parseOAuthLoginResponse,
  parseRegisterWithEmailResponse,
  parseResetPasswordResponse,
  parseSendEmailCodeResponse,
  parseSendSmsCodeResponse,
  parseSmsLoginResponse,
  parseUpdateMeResponse,
  parseUpdateMyAvatarResponse,
} from './convert/account';
import { operations } from './operations';
import type {
  AuthConfigRecord,
  AuthTokensRecord,
  EmailCodeSessionRecord,
  SmsCodeTimingRecord,
  UserRecord,
  WechatLoginResultRecord,
} from './records/account';
import { authorization, request, toWireEnumName } from './request';

/**
 * As in the functions below, the answer passes through its own parser before a caller gets it. A
 * failed request rejects first, so the parser sees answers only.
 */
export async function getAuthConfig(): Promise<AuthConfigRecord> {
  return parseGetAuthConfigResponse(await request(operations.getAuthConfig));
}

/**
 * Most names are in snake case because `register` sends the object as the body unchanged: renaming
 * a field here renames it in the request. Elsewhere in these operations, camel-case inputs are
 * renamed by hand.
 */
export interface Registration {
  email: string;
  username: string;
  password: string;
  code: string;
  verification_id: string;
  invite_code?: string;
}

export async function register(input: Registration): Promise<AuthTokensRecord> {
  return parseRegisterWithEmailResponse(await request(operations.register, { body: input }));
}

export async function login(credentials: { email: string; password: string }): Promise<AuthTokensRecord> {
  return parseLoginResponse(await request(operations.login, { body: credentials }));
}

/** What the code is asked for. */
export type EmailCodePurpose = 'register' | 'bind' | 'reset_password';

export async function sendEmailCode(email: string, scene: EmailCodePurpose): Promise<EmailCodeSessionRecord> {
  // The short word used in the app goes through the schema's enum, so the purposes in the type
  // above must have counterparts there.
  const body = { email, scene: toWireEnumName(EmailCodeSceneSchema, scene) };
  return parseSendEmailCodeResponse(await request(operations.sendEmailCode, { body }));
}

export async function sendSMSCode(phone: string): Promise<SmsCodeTimingRecord> {
  return parseSendSmsCodeResponse(await request(operations.sendSMSCode, { body: { phone } }));
}

interface PhoneSignIn {
  phone: string;
  code: string;
  inviteCode?: string;
}

export async function smsLogin({ phone, code, inviteCode }: PhoneSignIn): Promise<AuthTokensRecord> {
  // A missing invite code is sent as an empty string, so the service can't tell "none given" from
  // "left blank".
  const body = { phone, code, invite_code: inviteCode ?? '' };
  return parseSmsLoginResponse(await request(operations.smsLogin, { body }));
}

/** @param code what WeChat's page handed back */
export async function wechatLogin(code: string): Promise<WechatLoginResultRecord> {
  // The result is a record of its own and not bare tokens, since this sign-in may still lack a
  // phone; `bindWechatPhone` then finishes it with the ticket.
  return parseOAuthLoginResponse(await request(operations.wechatLogin, { body: wechatIdentity(code) }));
}

/** Completes a sign-in with WeChat that still lacked a phone. */
export async function bindWechatPhone(input: PhoneSignIn & { ticket: string }): Promise<AuthTokensRecord> {
  const body = {
    ticket: input.ticket,
    binding_proof: {
      provider: 'phone',
      verification_code: { identifier: input.phone, code: input.code },
    },
    invite_code: input.inviteCode ?? '',
  };
  return parseCompleteOAuthLoginResponse(await request(operations.bindWechatPhone, { body }));
}

/**
 * Resolves to tokens, as a login does. Nothing here stores them; that is left to the caller.
 */
export async function resetPassword(input: {
  email: string;
  code: string;
  newPassword: string;
  verificationId: string;
}): Promise<AuthTokensRecord> {
  const body = {
    email: input.email,
    code: input.code,
    new_password: input.newPassword,
    verification_id: input.verificationId,
  };
  return parseResetPasswordResponse(await request(operations.resetPassword, { body }));
}

/**
 * Makes the refresh token worthless. Never fails: the user is signed out on this device all the same.
 * @param refreshToken of the session that ends; by now the stored one may be gone or another's
 */
export async function logout(refreshToken: string, accessToken?: string): Promise<void> {
  const headers = authorization(accessToken);
  // The request is awaited although its failure is swallowed: the promise settles when the request
  // has, and resolves alike whether the service took the token or could not be reached.
  await request(operations.logout, { body: { refresh_token: refreshToken }, headers }).catch(() => {});
}

export async function bindEmail(input: {
  email: string;
  code: string;
  password: string;
  verificationId: string;
}): Promise<UserRecord> {
  // Only this one name differs from the request's. Whatever else is added to the input goes into
  // the body under the name it has here.
  const { verificationId, ...rest } = input;
  const body = { ...rest, verification_id: verificationId };
  return parseBindEmailResponse(await request(operations.bindEmail, { body }));
}

/**
 * The input is the body itself, so a caller who passes a wider object sends its other properties
 * too.
 */
export async function bindPhone(input: { phone: string; code: string }): Promise<UserRecord> {
  return parseBindPhoneResponse(await request(operations.bindPhone, { body: input }));
}

export async function bindWechat(code: string): Promise<UserRecord> {
  return parseBindOAuthIdentityResponse(await request(operations.bindWechat, { body: wechatIdentity(code) }));
}

/**
 * Shared by signing in and binding, which differ only in the operation called and in the answer: a
 * login result there, the user here.
 */
function wechatIdentity(code: string) {
  return { provider: 'wechat', credential: { authorization_code: { code } } };
}

export async function changePassword(input: {
  currentPassword: string;
  newPassword: string;
}): Promise<AuthTokensRecord> {
  // Like a reset, a change of password brings new tokens, whereas the functions that bind an
  // identity return the user.
  const body = { current_password: input.currentPassword, new_password: input.newPassword };
  return parseChangePasswordResponse(await request(operations.changePassword, { body }));
}

/** @param accessToken of a sign-in that isn't complete yet; else the signed-in user is asked for */
export async function getMe(accessToken?: string): Promise<UserRecord> {
  return parseGetMeResponse(await request(operations.getMe, { headers: authorization(accessToken) }));
}

export async function updateMe(patch: { username?: string }): Promise<UserRecord> {
  return parseUpdateMeResponse(await request(operations.updateMe, { body: patch }));
}

/**
 * The picture is read into memory whole and grows by a third as base64: 3,000,000 bytes become
 * 4,000,000 characters. A file whose type the browser doesn't know has an empty string as its
 * type, hence `||` and not `??` for the default.
 */
export async function updateMyAvatar(image: File): Promise<UserRecord> {
  const body = {
    data: toBase64(new Uint8Array(await image.arrayBuffer())),
    mime_type: image.type || 'image/png',
  };
  return parseUpdateMyAvatarResponse(await request(operations.updateMyAvatar, { body }));
}
