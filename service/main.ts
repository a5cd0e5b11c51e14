// Starts the service and ends it cleanly.
import { parseArgs } from 'node:util';
import { clientMissing, isClientBuilt } from './core/client';
import { StartError } from './core/errors';
import { toFailure } from './core/failures';
import { startService } from './service';
import { readSettings } from './settings';

// What people said in their meetings is for nobody else on this machine.
process.umask(0o077);

try {
  const settings = readSettings(process.env);
  const wanted = readArguments();
  const demo = wanted.demo ? await import('./demo/demo') : undefined;
  const service = await startService(settings, { fill: demo?.fillWithSampleData });
  console.log(`Parlevo is ready: ${service.origin}`);
  console.log(`Sign-in codes appear here and at ${service.origin}/outbox`);
  if (demo) console.log(demo.signInHint);
  if (!isClientBuilt(settings.clientFolder)) console.log(clientMissing);

  const { moments } = service.areas;
  if (wanted.deleted) {
    const deleted = moments.deleted();
    if (deleted.length === 0) console.log('There are no deleted moments.');
    for (const { momentId, userId, title, deletedAt } of deleted)
      console.log(`${momentId}: "${title}" of user ${userId}, ${new Date(deletedAt).toLocaleString()}`);
  }
  const wantedBack = wanted['bring-back'];
  if (wantedBack)
    console.log(
      moments.bringBack(Number(wantedBack))
        ? `Moment ${wantedBack} is back.`
        : `There is no deleted moment ${wantedBack}.`,
    );

  // A fault in one call must not end everyone's recording; what was half written is undone with its transaction.
  process.on('uncaughtException', (error) => toFailure(error, 'Something failed outside of any call'));
  // A closed terminal is no reason to stop either.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.once(signal, () => void service.close().then(() => process.exit(0)));
} catch (error) {
  if (!(error instanceof StartError)) throw error;
  console.error(error.message);
  process.exit(1);
}

function readArguments() {
  try {
    return parseArgs({
      options: {
        demo: { type: 'boolean' },
        deleted: { type: 'boolean' },
        'bring-back': { type: 'string' },
      },
    }).values;
  } catch (error) {
    throw new StartError((error as Error).message);
  }
}
