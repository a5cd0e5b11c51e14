// Opens the signed-in live channels. When and how to reconnect is each channel's own decision.
import { apiBaseUrl } from '../config/accessors';
import { noteRefusedChannel, refreshAccessToken } from '../http/refresh';
import { accessToken, accessTokenExpiresSoon } from '../http/tokens';
import { i18n } from '../language/i18n';
import { impersonationAccessToken } from '../session/impersonation';
import { isTokenRefusal } from './backoff';
import { toTraceparent } from './traceContext';

export const wsSubprotocols = {
  realtimeTranscribe: 'parlevo.v1.realtime-transcribe',
  dictation: 'parlevo.v1.dictation',
  momentStream: 'parlevo.v1.moment-stream',
  suggestionEvents: 'parlevo.v1.suggestion-events',
} as const;

type WsSubprotocol = (typeof wsSubprotocols)[keyof typeof wsSubprotocols];

/**
 * A socket that is still opening; its binary messages arrive as array buffers.
 * @param path under the API base, for example "/ws/dictation"
 */
export async function openApiWebSocket(
  path: string,
  subprotocol: WsSubprotocol,
  traceId?: string,
): Promise<WebSocket> {
  const token = await freshAccessToken();
  const socket = new WebSocket(apiWebSocketUrl(path, token, traceId), subprotocol);
  socket.binaryType = 'arraybuffer';
  socket.addEventListener('close', ({ reason }) => {
    if (isTokenRefusal(reason)) noteRefusedChannel(token);
  });
  return socket;
}

/** Browsers can't give a socket headers, so the token stands in its address: never log it. */
function apiWebSocketUrl(path: string, token: string, traceId?: string): string {
  const url = webSocketUrl(path);
  url.searchParams.set('access_token', token);
  if (traceId) url.searchParams.set('traceparent', toTraceparent(traceId));
  return url.href;
}

/** The address of a channel without its query; a public channel needs no more. */
export function webSocketUrl(path: string): URL {
  const url = new URL(apiBaseUrl() + path, globalThis.location?.href);
  url.protocol = url.protocol === 'https:' ? 'wss:' : 'ws:';
  return url;
}

/** A token that stays valid for half a minute at least. That of an impersonation can't be renewed, only used up. */
export async function freshAccessToken(): Promise<string> {
  const token = accessToken();
  // Signed out: a renewal would bring the token of whoever has signed in in another tab.
  if (!token) throw new Error(i18n.t('errors.sessionExpired'));
  const impersonation = impersonationAccessToken();
  if (impersonation) return impersonation;
  return accessTokenExpiresSoon() ? refreshAccessToken() : token;
}
