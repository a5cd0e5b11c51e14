import { api } from '../../../../core/http/api';
import { routes } from '../../../../core/routes';
import { resetSessionState } from '../../../../core/session/generation';
import { startImpersonation } from '../../../../core/session/impersonation';

/** For the service's log. */
const reason = 'admin console';

/** Begins the client anew as that user. The frame shows whose account it is, and leads back. */
export async function switchToUser(userId: number): Promise<void> {
  const grant = await api.adminImpersonate(userId, reason);
  // What this page still has to send is the administrator's, and from the next line on every call is the user's.
  await resetSessionState('user-changed');
  startImpersonation(grant.access_token, grant.user, grant.expires_in);
  location.assign(routes.home);
}
