// Accounts and signing in.

export interface UserRecord {
  id: number;
  /** Empty, or a placeholder, for an account that was made by phone. */
  email: string;
  username: string;
  avatar_url?: string;
  phone?: string;
  wechat_bound: boolean;
  auth_bindings: AuthBindingRecord[];
  is_admin: boolean;
  created_at: string;
  updated_at: string;
}

/** A way to sign in that is tied to the account. */
export interface AuthBindingRecord {
  provider: string;
  issuer: string;
  bound_at?: string;
}

export interface AuthTokensRecord {
  access_token: string;
  refresh_token: string;
  /** Seconds until the access token expires. */
  expires_in: number;
}

/** A WeChat identity that is not yet tied to an account is completed with the ticket and a phone code. */
export type WechatLoginResultRecord =
  | { kind: 'tokens'; tokens: AuthTokensRecord }
  | {
      kind: 'binding';
      bindingTicket: string;
      requiredBindingProvider: string;
      inviteRequired: boolean;
      expiresInSeconds: number;
    };

export interface EmailCodeSessionRecord {
  verification_id: string;
  /** Until another code can be asked for. */
  cooldown_seconds: number;
  expires_in_seconds: number;
}

export interface SmsCodeTimingRecord {
  /** Until another code can be asked for. */
  cooldown_seconds: number;
  expires_in_seconds: number;
}

/** What the service offers for signing in. */
export interface AuthConfigRecord {
  edition: string;
  invite_required: boolean;
  provider_capabilities: ProviderCapabilityRecord[];
  providers: { sms: boolean; wechat: boolean; feishu: boolean };
}

/** What one way of signing in allows. */
export interface ProviderCapabilityRecord {
  /** "phone", "wechat", "email" and others that the service names. */
  provider: string;
  login_enabled: boolean;
  registration_enabled: boolean;
  binding_enabled: boolean;
  code_delivery_enabled: boolean;
  /** The provider that a new account must add before it is complete. */
  registration_binding_provider?: string;
}
