// Accounts: who somebody is, and the ways to prove it.
import type { Service } from '../pieces';
import { createCodes } from './codes';
import { addOwnAccount } from './ownAccount';
import { addSignIn } from './signIn';
import { addWechat } from './wechat';

export function addAccounts(service: Service): void {
  const codes = createCodes(service.database, service.keys, service.outbox);
  const wechat = addWechat(service);
  addSignIn(service, codes, wechat);
  addOwnAccount(service, codes, wechat);
}
