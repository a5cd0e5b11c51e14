// Puts the service together: the pieces that every area builds on, then the areas.
import Fastify from 'fastify';
import { randomBytes } from 'node:crypto';
import { createInvites } from './accounts/invites';
import { createSessions } from './accounts/sessions';
import { createUsers } from './accounts/users';
import { addAreas, type Areas } from './areas';
import { decodableUrl, serveClient } from './core/client';
import { openDatabase } from './core/database';
import { openDataFolder } from './core/dataFolder';
import { createEvents } from './core/events';
import { answerFailure, answerFailures } from './core/failures';
import { createFaults } from './core/faults';
import { readJsonBodies } from './core/jsonBodies';
import { listen } from './core/listen';
import { compressLongAnswers } from './core/longAnswers';
import { createObjectStore } from './core/objects';
import { createOutbox } from './core/outbox';
import { createRoutes } from './core/routes';
import { createSockets } from './core/sockets';
import { createMind } from './mind/mind';
import type { Service } from './pieces';
import type { Settings } from './settings';

/** All areas are there, but nobody is served yet. */
export interface PreparedService extends Service {
  areas: Areas;
}

export interface RunningService extends PreparedService {
  /** For example "http://localhost:8787". */
  origin: string;
  close(): Promise<void>;
}

interface StartOptions {
  print?: Service['print'];
  /** Routes and channels beside those of the areas. */
  addMore?: (service: Service) => void;
  /** For what has to be in the data folder before the first call comes. */
  fill?: (service: PreparedService) => Promise<unknown>;
}

/** Far above any JSON that a page sends; routes that carry a file ask for more. */
const bodyLimitBytes = 2 * 1024 * 1024;

export async function startService(
  settings: Settings,
  { print = console.log, addMore, fill }: StartOptions = {},
): Promise<RunningService> {
  const keys = openDataFolder(settings.dataFolder);
  const database = openDatabase(settings.dataFolder);
  const server = Fastify({
    bodyLimit: bodyLimitBytes,
    genReqId: () => randomBytes(16).toString('hex'),
    // Open connections must not keep a stopped service alive.
    forceCloseConnections: true,
    trustProxy: 'loopback',
    rewriteUrl: decodableUrl,
    // What fails before any route is found.
    frameworkErrors: answerFailure,
  });
  server.addHook('onClose', () => database.close());
  try {
    answerFailures(server);
    readJsonBodies(server);
    compressLongAnswers(server);
    const users = createUsers(database, settings, (key, origin) => objects.address(key, { origin }));
    const sessions = createSessions(database, keys, settings.accessTokenSeconds);
    const objects = await createObjectStore(server, database, settings.dataFolder, keys, sessions);
    const sockets = await createSockets(server, sessions);
    const service: Service = {
      settings,
      routes: createRoutes(server, database, sessions),
      sockets,
      events: createEvents(database),
      database,
      objects,
      users,
      sessions,
      invites: createInvites(database),
      outbox: createOutbox(server, print),
      faults: createFaults(server, settings.faults, {
        dropSockets: sockets.drop,
        expireAccessTokens: sessions.expireAccessTokens,
        setObjectStoreLost: objects.setLost,
      }),
      keys,
      mind: createMind(settings, print),
      server,
      print,
    };
    const areas = addAreas(service);
    addMore?.(service);
    serveClient(server, settings.clientFolder);
    const filled = fill?.({ ...service, areas });
    // Sample data would keep it busy for an hour, in which nobody is served.
    if (filled) service.mind?.restUntil(filled);
    await filled;
    const port = await listen(server, settings.port);
    return { ...service, areas, origin: `http://localhost:${port}`, close: () => server.close() };
  } catch (error) {
    await server.close();
    throw error;
  }
}
