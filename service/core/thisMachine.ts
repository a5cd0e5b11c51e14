// Pages that show secrets answer only a browser on this machine that really meant this machine.
import type { FastifyRequest } from 'fastify';
import { Failure } from './errors';

const loopbackPeer = /^(127\.\d+\.\d+\.\d+|::1|::ffff:127\.\d+\.\d+\.\d+)$/;
/** A foreign page can point its own host name at this machine; the browser then still sends that name. */
const loopbackHost = /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/i;

function isThisMachine(request: FastifyRequest): boolean {
  return (
    loopbackPeer.test(request.socket.remoteAddress ?? '') &&
    loopbackHost.test(request.headers.host ?? '') &&
    // Passed on by a proxy, the call may come from anywhere.
    !request.headers['x-forwarded-for'] &&
    !request.headers.forwarded
  );
}

export async function onlyThisMachine(request: FastifyRequest): Promise<void> {
  if (!isThisMachine(request))
    throw new Failure('forbidden', 'THIS_MACHINE_ONLY', 'This page is served to this machine only.');
}
