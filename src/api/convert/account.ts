// Accounts, tokens, and what the service offers for signing in.
import type { Message } from '@bufbuild/protobuf';
import type { GenMessage } from '@bufbuild/protobuf/codegenv2';
import { toAuthTokensRecord } from '../../core/http/tokenAnswer';
import { readJson, requiredTimestampToIso, timestampToIso, toSafeId } from '../../schema/codec';
import {
  BindEmailResponseSchema,
  BindOAuthIdentityResponseSchema,
  BindPhoneResponseSchema,
  CompleteOAuthLoginResponseSchema,
  OAuthLoginResponseSchema,
  ResetPasswordResponseSchema,
  SendEmailCodeResponseSchema,
} from '../../schema/gen/parlevo/v1/oauth_pb';
import {
  ChangePasswordResponseSchema,
  GetAuthConfigResponseSchema,
  GetMeResponseSchema,
  LoginResponseSchema,
  RegisterWithEmailResponseSchema,
  SendSMSCodeResponseSchema,
  SMSLoginResponseSchema,
  UpdateMeResponseSchema,
  UpdateMyAvatarResponseSchema,
  type AuthProviderCapability,
  type AuthProviders,
  type TokenPair,
  type User,
} from '../../schema/gen/parlevo/v1/user_pb';
import type {
  AuthBindingRecord,
  AuthConfigRecord,
  AuthTokensRecord,
  EmailCodeSessionRecord,
  ProviderCapabilityRecord,
  SmsCodeTimingRecord,
  UserRecord,
  WechatLoginResultRecord,
} from '../records/account';
import { withoutAbsent } from './shared';

/**
 * Protobuf gives an id that was never set as 0n, which is falsy, so a user without an id is
 * refused just like a missing user. Other converters rely on this check instead of making their
 * own, among them the one for impersonation.
 */
export function toUserRecord(user: User | undefined): UserRecord {
  if (!user?.id) throw new Error('Invalid API response: user is required');
  // An unset protobuf string arrives as ''. For the avatar and the phone that becomes undefined,
  // so a page has one way to test for absence; email and username pass through as they came. The
  // two dates of the account are required, the date of a binding is not.
  return withoutAbsent<UserRecord>({
    id: toSafeId(user.id),
    email: user.email,
    username: user.username,
    avatar_url: user.avatarUrl || undefined,
    phone: user.phone || undefined,
    wechat_bound: user.wechatBound,
    auth_bindings: user.authBindings.map(({ provider, issuer, boundAt }) =>
      withoutAbsent<AuthBindingRecord>({ provider, issuer, bound_at: timestampToIso(boundAt) }),
    ),
    is_admin: user.isAdmin,
    created_at: requiredTimestampToIso(user.createdAt),
    updated_at: requiredTimestampToIso(user.updatedAt),
  });
}

/** Makes the converter of an answer that brings the signed-in user. */
function userFrom(schema: GenMessage<Message & { user?: User }>) {
  // A body that decodes but brings no user ends in the error of toUserRecord, so the returned
  // function gives a full record or throws.
  return (body: unknown): UserRecord => toUserRecord(readJson(schema, body).user);
}

/**
 * The schemas differ, but the converters need only their optional user field; anything else in
 * these answers is dropped.
 */
export const parseGetMeResponse = userFrom(GetMeResponseSchema);
export const parseUpdateMeResponse = userFrom(UpdateMeResponseSchema);
export const parseUpdateMyAvatarResponse = userFrom(UpdateMyAvatarResponseSchema);
export const parseBindEmailResponse = userFrom(BindEmailResponseSchema);
export const parseBindPhoneResponse = userFrom(BindPhoneResponseSchema);
export const parseBindOAuthIdentityResponse = userFrom(BindOAuthIdentityResponseSchema);

/** Makes the converter of an answer that signs the user in, or keeps him signed in. */
function tokensFrom(schema: GenMessage<Message & { tokens?: TokenPair }>) {
  // The pair may be undefined here and is handed on as it is; what becomes of that is up to
  // toAuthTokensRecord.
  return (body: unknown): AuthTokensRecord => toAuthTokensRecord(readJson(schema, body).tokens);
}

export const parseLoginResponse = tokensFrom(LoginResponseSchema);
export const parseRegisterWithEmailResponse = tokensFrom(RegisterWithEmailResponseSchema);
/**
 * The test in answers.test.ts finds a converter by the name of its message, ignoring case, so Sms
 * here still matches SMSLoginResponse. A converter named otherwise would count as missing.
 */
export const parseSmsLoginResponse = tokensFrom(SMSLoginResponseSchema);
export const parseCompleteOAuthLoginResponse = tokensFrom(CompleteOAuthLoginResponseSchema);
export const parseResetPasswordResponse = tokensFrom(ResetPasswordResponseSchema);
export const parseChangePasswordResponse = tokensFrom(ChangePasswordResponseSchema);

/**
 * The answer is a oneof: either the user is signed in at once, or he gets a ticket and must first
 * bind another account. The caller tells the two apart by kind.
 */
export function parseOAuthLoginResponse(body: unknown): WechatLoginResultRecord {
  const { result } = readJson(OAuthLoginResponseSchema, body);
  if (result.case === 'tokens') return { kind: 'tokens', tokens: toAuthTokensRecord(result.value) };
  // Once tokens are ruled out, this catches two cases together: a oneof with nothing set, whose
  // value is undefined, and a binding whose ticket is empty. Without the ticket the binding
  // couldn't be continued.
  if (!result.value?.ticket) throw new Error('Invalid API response: wechat login result is required');
  return {
    kind: 'binding',
    bindingTicket: result.value.ticket,
    requiredBindingProvider: result.value.requiredBindingProvider,
    inviteRequired: result.value.inviteRequired,
    expiresInSeconds: result.value.expiresInSeconds,
  };
}

export function parseSendEmailCodeResponse(body: unknown): EmailCodeSessionRecord {
  const answer = readJson(SendEmailCodeResponseSchema, body);
  // Unset protobuf numbers read as 0, so an expiry that was left out is refused along with a
  // negative one. The cooldown isn't checked: an expiry of 300 with a cooldown of 0 passes.
  if (!answer.verificationId || answer.expiresInSeconds <= 0)
    throw new Error('Invalid API response: email verification session is required');
  return {
    verification_id: answer.verificationId,
    cooldown_seconds: answer.cooldownSeconds,
    expires_in_seconds: answer.expiresInSeconds,
  };
}

export function parseSendSmsCodeResponse(body: unknown): SmsCodeTimingRecord {
  const answer = readJson(SendSMSCodeResponseSchema, body);
  // This answer is turned into times only, with no verification id, so the expiry is the one thing
  // to insist on.
  if (answer.expiresInSeconds <= 0)
    throw new Error('Invalid API response: SMS verification timing is required');
  return { cooldown_seconds: answer.cooldownSeconds, expires_in_seconds: answer.expiresInSeconds };
}

export function parseGetAuthConfigResponse(body: unknown): AuthConfigRecord {
  const { edition, inviteRequired, providers, providerCapabilities } = readJson(
    GetAuthConfigResponseSchema,
    body,
  );
  // Only the presence of the providers counts: a message in which every flag is false is accepted,
  // while an absent one is refused.
  if (!edition || !providers)
    throw new Error('Invalid API response: auth config edition/providers are required');
  // A list with at least one entry is taken as it is, and the flags then don't influence it.
  // Protobuf decodes an absent list as an empty one, so both lead to the capabilities derived from
  // the flags.
  return {
    edition,
    invite_required: inviteRequired,
    provider_capabilities: providerCapabilities.length
      ? providerCapabilities.map(toProviderCapabilityRecord)
      : capabilitiesOfFlags(providers),
    providers: { sms: providers.sms, wechat: providers.wechat, feishu: providers.feishu },
  };
}

function toProviderCapabilityRecord(capability: AuthProviderCapability): ProviderCapabilityRecord {
  return withoutAbsent<ProviderCapabilityRecord>({
    provider: capability.provider,
    login_enabled: capability.loginEnabled,
    registration_enabled: capability.registrationEnabled,
    binding_enabled: capability.bindingEnabled,
    code_delivery_enabled: capability.codeDeliveryEnabled,
    registration_binding_provider: capability.registrationBindingProvider || undefined,
  });
}

/** For a service that only says which ways there are. */
function capabilitiesOfFlags({ sms, wechat }: AuthProviders): ProviderCapabilityRecord[] {
  // A flag knows no finer distinction, so it opens or closes login, registration and binding
  // together.
  const allowed = (enabled: boolean) => ({
    login_enabled: enabled,
    registration_enabled: enabled,
    binding_enabled: enabled,
  });
  // The sms flag describes the provider called phone. With sms true and wechat false, phone gets
  // true in all four fields and wechat false in all four. Codes are delivered by phone alone, and
  // wechat names phone as its binding provider whatever the flags say.
  return [
    { provider: 'phone', ...allowed(sms), code_delivery_enabled: sms },
    {
      provider: 'wechat',
      ...allowed(wechat),
      code_delivery_enabled: false,
      registration_binding_provider: 'phone',
    },
  ];
}
