// The few small pages that the service draws itself.
import type { FastifyReply } from 'fastify';

/** Markup that was made by `html` and needs no escaping any more. */
class Markup {
  readonly text: string;
  /**
   * The class isn't exported, so other modules get a `Markup` only from `html`.
   */
  constructor(text: string) {
    this.text = text;
  }
}

/**
 * There is no `undefined` or boolean here: a part that may be absent has to be given as ''.
 */
type Part = string | number | Markup | Part[];

export function html(strings: TemplateStringsArray, ...parts: Part[]): Markup {
  // A template has one more string than parts, so the last string is followed by ''. With `??`, a
  // part of 0 is still printed.
  return new Markup(strings.map((text, index) => text + toText(parts[index] ?? '')).join(''));
}

function toText(part: Part): string {
  // Joined here, because `String` would put commas between the items.
  if (Array.isArray(part)) return part.map(toText).join('');
  // Escaping this again would show the tags of a nested `html` as text.
  if (part instanceof Markup) return part.text;
  // Both kinds of quotes are replaced too, so a part can stand inside a quoted attribute. "<b>"
  // becomes "&#60;b&#62;".
  return String(part).replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}

const style = `
  :root { color-scheme: light dark; font: 1rem/1.5 system-ui, sans-serif;
    --accent: light-dark(#0f7a5a, #4cc9a0); --line: light-dark(#d9e2de, #33403b); --quiet: light-dark(#5c6b65, #9aaba4); }
  body { max-width: 34rem; margin: 12vh auto; padding: 0 1.5rem;
    background: light-dark(#f1f6f4, #121816); color: light-dark(#17201d, #e7efec); }
  main { background: light-dark(#fff, #1a2320); border: 1px solid var(--line); border-radius: 1rem; padding: 1.75rem 2rem; }
  h1 { font-size: 1.375rem; line-height: 1.25; margin: 0 0 0.25rem; }
  p { color: var(--quiet); margin: 0; }
  ul { list-style: none; padding: 0; margin: 1.25rem 0 0; }
  li { padding: 0.875rem 0; border-top: 1px solid var(--line); overflow-wrap: anywhere; }
  li:last-child { padding-bottom: 0; }
  time { float: right; color: var(--quiet); font-size: 0.875rem; }
  code { display: block; font: 600 1.75rem/1.4 ui-monospace, monospace; letter-spacing: 0.12em; color: var(--accent);
    user-select: all; }
  form { display: grid; gap: 0.375rem; margin-top: 1.25rem; }
  input, button { font: inherit; padding: 0.625rem 0.875rem; border-radius: 0.625rem; border: 1px solid var(--line); }
  button { margin-top: 0.625rem; cursor: pointer; font-weight: 600; border: 0;
    background: var(--accent); color: light-dark(#fff, #10201a); }`;

/**
 * `title` is plain text and gets escaped here. `formTarget` and `language` go in as they are, so
 * callers must pass a valid policy source, with its quotes if it is a keyword, and a plain
 * language tag. Without a `formTarget`, browsers send no form from the page.
 */
export function page(
  reply: FastifyReply,
  title: string,
  body: Markup,
  {
    refreshSeconds,
    formTarget = "'none'",
    language = 'en',
  }: { refreshSeconds?: number; formTarget?: string; language?: string } = {},
): FastifyReply {
  // The browser loads the page again after this many seconds, without a script, which the policy
  // below would block.
  if (refreshSeconds) reply.header('refresh', String(refreshSeconds));
  return reply
    .type('text/html; charset=utf-8')
    .header(
      'content-security-policy',
      `default-src 'none'; style-src 'unsafe-inline'; form-action ${formTarget}; frame-ancestors 'none'; base-uri 'none'`,
    )
    .send(
      `<!doctype html><html lang="${language}"><meta charset="utf-8"><meta name="viewport" content="width=device-width">` +
        `<title>${toText(title)} · Parlevo</title><style>${style}</style><main>${body.text}</main></html>`,
    );
}
