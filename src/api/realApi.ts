// The REST client: every operation of the service by its name. Callers reach it through `api` of core/http, which loads
// it with the first call. Each module exports its operations and nothing else.
import * as accounts from './accounts';
import * as admin from './admin';
import * as chatStream from './chatStream';
import * as conferences from './conferences';
import * as feedback from './feedback';
import * as memory from './memory';
import * as moments from './moments';
import * as settings from './settings';
import * as sharing from './sharing';
import * as suggestions from './suggestions';

export const realApi = {
  ...accounts,
  ...admin,
  ...chatStream,
  ...conferences,
  ...feedback,
  ...memory,
  ...moments,
  ...settings,
  ...sharing,
  ...suggestions,
};

export type RealApi = typeof realApi;
