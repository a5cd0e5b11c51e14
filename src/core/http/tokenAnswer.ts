// Reads the tokens in a sign-in or refresh answer. By hand, so that restoring a session needs neither the schema's
// runtime nor the REST client, and the first page appears sooner.
import type { AuthTokensRecord } from '../../api/records/account';

/** As the schema's `TokenPair` names them, decoded or in JSON. */
interface TokenPair {
  accessToken?: string;
  refreshToken?: string;
  expiresIn?: number;
}

export function toAuthTokensRecord(tokens: TokenPair | null | undefined): AuthTokensRecord {
  if (!tokens?.accessToken || !tokens.refreshToken || !(Number(tokens.expiresIn) > 0))
    throw new Error('Invalid API response: tokens (access/refresh/expires_in) is required');
  return {
    access_token: tokens.accessToken,
    refresh_token: tokens.refreshToken,
    expires_in: Number(tokens.expiresIn),
  };
}

export function parseRefreshResponse(body: unknown): AuthTokensRecord {
  if (body === null || body === undefined) throw new Error('Invalid API response: empty body');
  const { tokens } = body as { tokens?: (TokenPair & Partial<AuthTokensRecord>) | null };
  // A service may write its fields in either style.
  return toAuthTokensRecord({
    accessToken: tokens?.accessToken ?? tokens?.access_token,
    refreshToken: tokens?.refreshToken ?? tokens?.refresh_token,
    expiresIn: tokens?.expiresIn ?? tokens?.expires_in,
  });
}
