// Listens on both addresses that "localhost" stands for, and on nothing that others can reach.
import type { FastifyInstance } from 'fastify';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { StartError } from './errors';

export async function listen(server: FastifyInstance, wantedPort: number): Promise<number> {
  try {
    await server.listen({ host: '127.0.0.1', port: wantedPort });
    const { port } = server.server.address() as AddressInfo;
    await listenOnSecondAddress(server, port);
    return port;
  } catch (error) {
    const { code } = error as { code?: string };
    if (code === 'EADDRINUSE')
      throw new StartError(
        `Port ${wantedPort} is taken by another program. End it, or choose another port: PARLEVO_PORT=8788 ./run`,
      );
    if (code === 'EACCES')
      throw new StartError(
        `Port ${wantedPort} may not be used on this machine. Choose another: PARLEVO_PORT=8787`,
      );
    throw error;
  }
}

/** Browsers may try ::1 first; another program there would take their calls. */
async function listenOnSecondAddress(server: FastifyInstance, port: number): Promise<void> {
  // By itself it would cut off every upload that takes more than five minutes.
  const { requestTimeout, keepAliveTimeout } = server.server;
  const second = http.createServer({ requestTimeout, keepAliveTimeout });
  second.on('request', (request, response) => server.server.emit('request', request, response));
  second.on('upgrade', (request, socket, head) => server.server.emit('upgrade', request, socket, head));
  server.server.on('close', () => {
    second.close();
    second.closeAllConnections();
  });
  await new Promise<void>((resolve, reject) => {
    second.once('error', (error: NodeJS.ErrnoException) =>
      // Many machines have no IPv6.
      error.code === 'EADDRNOTAVAIL' || error.code === 'EAFNOSUPPORT' ? resolve() : reject(error),
    );
    second.listen(port, '::1', resolve);
  });
}
