/** Sign-in operations and the like: they need no session, so a 401 from them never starts a renewal. */
const authExemptPaths: readonly string[] = [
  '/auth/config',
  '/auth/register',
  '/auth/email/register',
  '/auth/login',
  '/auth/sms-code',
  '/auth/email/send-code',
  '/auth/sms-login',
  '/auth/oauth/login',
  '/auth/oauth/complete',
  '/auth/password/reset',
  '/auth/wechat/bind-phone',
  '/auth/logout',
];

export function isAuthExemptUrl(url: string | undefined): boolean {
  const path = url?.split(/[?#]/, 1)[0] ?? '';
  const start = path.indexOf('/auth/');
  return start >= 0 && authExemptPaths.includes(path.slice(start));
}
