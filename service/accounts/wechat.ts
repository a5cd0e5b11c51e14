// WeChat's part in a sign-in, played on this machine: its page, the codes it hands out, and sign-ins that still lack a phone.
import { randomBytes } from 'node:crypto';
import type {
  BindOAuthIdentityRequest,
  OAuthLoginRequest,
  OAuthOnboarding,
} from '../../src/schema/gen/parlevo/v1/oauth_pb';
import { Failure } from '../core/errors';
import { html, page } from '../core/page';
import { originOf } from '../core/routes';
import type { Service } from '../pieces';
import { onlyThisMachine } from '../core/thisMachine';
import type { Identity } from './users';

const codeLifeMs = 5 * 60 * 1000;
const ticketLifeMs = 15 * 60 * 1000;

export interface Wechat {
  /** Who stands behind an authorisation code; each is good once. */
  spendCode(request: OAuthLoginRequest | BindOAuthIdentityRequest): Identity;
  openTicket(identity: Identity): Pick<OAuthOnboarding, 'ticket' | 'expiresInSeconds'>;
  identityOfTicket(ticket: string): Identity;
  closeTicket(ticket: string): void;
}

export function addWechat({ server }: Service): Wechat {
  const codes = createHandouts<Identity>(codeLifeMs);
  const tickets = createHandouts<Identity>(ticketLifeMs);

  // Whoever opens this page can be anybody, so it is as closed as the outbox.
  server.get('/wechat/connect/qrconnect', { onRequest: onlyThisMachine }, (request, reply) => {
    const query = request.query as Record<string, string>;
    const back = returnAddress(query, originOf(request));
    return page(
      reply,
      'WeChat',
      html`<h1>Sign in with WeChat</h1>
        <p>This page stands in for WeChat: any name is a person who scans the code.</p>
        <form method="post" action="/wechat/connect/confirm">
          <input type="hidden" name="redirect_uri" value="${back.href}" />
          <input type="hidden" name="state" value="${query.state ?? ''}" />
          <label for="wechat_id">WeChat name</label>
          <input id="wechat_id" name="wechat_id" required maxlength="64" autofocus />
          <button>Allow</button>
        </form>`,
      // The form's answer leads back to the client, which may have an address of its own while it is developed.
      { formTarget: `'self' ${back.origin}` },
    );
  });

  // In a scope of its own: the calls of the API take no forms.
  void server.register(async (scope) => {
    scope.addContentTypeParser(
      'application/x-www-form-urlencoded',
      { parseAs: 'string' },
      (_request, body, done) => done(null, Object.fromEntries(new URLSearchParams(String(body)))),
    );
    scope.post('/wechat/connect/confirm', { onRequest: onlyThisMachine }, (request, reply) => {
      const form = request.body as Record<string, string | undefined>;
      const identifier = form.wechat_id?.trim();
      if (!identifier) throw new Failure('invalid', 'WECHAT_ID_MISSING', 'Whose phone scans the code?');
      const back = returnAddress(form, originOf(request));
      back.searchParams.set('code', codes.hand({ provider: 'wechat', identifier }));
      back.searchParams.set('state', form.state ?? '');
      return reply.redirect(back.href, 303);
    });
  });

  return {
    spendCode({ provider, credential }) {
      const given = credential?.credential;
      const code = given?.case === 'authorizationCode' ? given.value.code : '';
      const identity = provider === 'wechat' ? codes.get(code) : undefined;
      codes.take(code);
      if (!identity) throw expired();
      return identity;
    },
    openTicket: (identity) => ({ ticket: tickets.hand(identity), expiresInSeconds: ticketLifeMs / 1000 }),
    identityOfTicket(ticket) {
      const identity = tickets.get(ticket);
      if (!identity) throw expired();
      return identity;
    },
    closeTicket: (ticket) => tickets.take(ticket),
  };
}

/** Only this machine's own pages get a code. */
function returnAddress(
  { redirect_uri: address = '' }: Record<string, string | undefined>,
  origin: string,
): URL {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  const isOwn = url && (url.origin === origin || ['localhost', '127.0.0.1', '[::1]'].includes(url.hostname));
  if (!isOwn || !/^https?:$/.test(url.protocol))
    throw new Failure('invalid', 'REDIRECT_URI_INVALID', 'This sign-in leads to another site.');
  return url;
}

/** Values behind random texts that expire. */
function createHandouts<Value>(lifeMs: number) {
  const values = new Map<string, { value: Value; expiresAt: number }>();
  return {
    hand(value: Value): string {
      const now = Date.now();
      for (const [text, { expiresAt }] of values) if (expiresAt <= now) values.delete(text);
      const text = randomBytes(24).toString('base64url');
      values.set(text, { value, expiresAt: now + lifeMs });
      return text;
    },
    get(text: string): Value | undefined {
      const found = values.get(text);
      return found && found.expiresAt > Date.now() ? found.value : undefined;
    },
    take: (text: string) => void values.delete(text),
  };
}

function expired(): Failure {
  return new Failure('invalid', 'AUTH_OAUTH_EXPIRED', 'This WeChat sign-in has expired. Please start again.');
}
