// Accounts: who somebody is, and the ways to prove it.
import type { Service } from '../pieces';
import { createBrowsers } from './browsers';
import { createCodes } from './codes';
import { createGuesses } from './guesses';
import { addOwnAccount } from './ownAccount';
import { addSignIn } from './signIn';
import { addWechat } from './wechat';

export function addAccounts(service: Service): void {
  // One instance for the codes and for both sets of routes: its counts live in memory, so a second
  // one would start at zero and give the same caller ten more free tries.
  const guesses = createGuesses();
  const browsers = createBrowsers(service.keys);
  const codes = createCodes(service.database, service.keys, service.outbox, guesses);
  const wechat = addWechat(service);
  addSignIn(service, { codes, guesses, browsers, wechat });
  addOwnAccount(service, { codes, guesses, wechat });
}
