// What every area gets to work with. README.md shows how.
import type { FastifyInstance } from 'fastify';
import type { Invites } from './accounts/invites';
import type { Sessions } from './accounts/sessions';
import type { Users } from './accounts/users';
import type { Database } from './core/database';
import type { SigningKeys } from './core/dataFolder';
import type { Events } from './core/events';
import type { Faults } from './core/faults';
import type { ObjectStore } from './core/objects';
import type { Outbox } from './core/outbox';
import type { Routes } from './core/routes';
import type { Sockets } from './core/sockets';
import type { Mind } from './mind/mind';
import type { Settings } from './settings';

export interface Service {
  settings: Settings;
  routes: Routes;
  sockets: Sockets;
  events: Events;
  database: Database;
  objects: ObjectStore;
  users: Users;
  sessions: Sessions;
  invites: Invites;
  outbox: Outbox;
  faults: Faults;
  keys: SigningKeys;
  /** Where a language model is named. Plain rules do its work without one, and when it fails. */
  mind?: Mind;
  /** For pages and whatever else is no call of the API. */
  server: FastifyInstance;
  /** A line for whoever runs the service. Never a secret. */
  print(line: string): void;
}
