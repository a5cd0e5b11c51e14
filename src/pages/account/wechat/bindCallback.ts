// How the window in which a user scanned WeChat's code tells the window that is waiting to bind the account.
import { isWechatBindState } from './oauthState';

const messageType = 'parlevo:wechat-bind-callback';

interface WechatBindCallbackMessage {
  type: typeof messageType;
  code: string;
  state: string;
}

export function makeWechatBindCallbackMessage(code: string, state: string): WechatBindCallbackMessage {
  return { type: messageType, code, state };
}

export function isWechatBindCallbackMessage(value: unknown): value is WechatBindCallbackMessage {
  const { type, code, state } = (value ?? {}) as Record<string, unknown>;
  return (
    type === messageType &&
    typeof code === 'string' &&
    code !== '' &&
    typeof state === 'string' &&
    isWechatBindState(state)
  );
}

/** The name of the broadcast channel between the two windows. */
export function wechatBindStorageKey(state: string): string {
  if (!isWechatBindState(state)) throw new Error('Wechat binding state is required');
  return `parlevo:wechat-bind:${state}`;
}
