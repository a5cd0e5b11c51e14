// Moments shown to others by a link.
import { parseCreateShareResponse, parseGetShareResponse } from './convert/share';
import { operations } from './operations';
import type { ShareLinkRecord, ShareViewRecord } from './records/share';
import { request, toDecimal } from './request';

interface ShareOptions {
  /** Over which way it is shared: "link", "wechat" and others. */
  channel?: string;
  /** ISO 8601; the service decides when there is none. */
  expires_at?: string;
}

export async function createShare(momentId: number, options: ShareOptions = {}): Promise<ShareLinkRecord> {
  const body = {
    moment_id: toDecimal(momentId),
    channel: options.channel ?? 'link',
    expires_at: options.expires_at,
  };
  return parseCreateShareResponse(await request(operations.createShare, { body }));
}

export async function getShare(token: string): Promise<ShareViewRecord> {
  return parseGetShareResponse(await request(operations.getShare, { path: { token } }));
}
