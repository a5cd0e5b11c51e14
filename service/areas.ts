// The areas of the service, in the order in which they build on each other.
import { addAccounts } from './accounts/accounts';
import { addClientErrors } from './clientErrors/clientErrors';
import { addFeedback } from './feedback/feedback';
import { addReleases } from './releases/releases';
import type { Service } from './service';
import { addThemes } from './themes/themes';

export function addAreas(service: Service): void {
  addAccounts(service);
  addClientErrors(service);
  addFeedback(service);
  addReleases(service);
  addThemes(service);
}
