// What administrators do beyond their own account. Feedback, themes and conferences have their calls in their own areas.
import type { Service } from '../pieces';
import { addInviteCodes } from './invites';
import { addUsers, type AdministeredAreas } from './users';

export function addAdministration(service: Service, areas: AdministeredAreas): void {
  addInviteCodes(service);
  addUsers(service, areas);
}
