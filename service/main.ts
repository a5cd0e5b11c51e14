// Starts the service and ends it cleanly.
import { clientMissing, isClientBuilt } from './core/client';
import { StartError } from './core/errors';
import { startService } from './service';
import { readSettings } from './settings';

// What people said in their meetings is for nobody else on this machine.
process.umask(0o077);

try {
  const settings = readSettings(process.env);
  const demo = process.argv.includes('--demo') ? await import('./demo/demo') : undefined;
  const service = await startService(settings, { fill: demo?.fillWithSampleData });
  console.log(`Parlevo is ready: ${service.origin}`);
  console.log(`Sign-in codes appear here and at ${service.origin}/outbox`);
  if (demo) console.log(demo.signInHint);
  if (!isClientBuilt(settings.clientFolder)) console.log(clientMissing);

  // A fault in one call must not end everyone's recording; what was half written is undone with its transaction.
  process.on('uncaughtException', (error) => console.error('Something failed outside of any call:', error));
  // A closed terminal is no reason to stop either.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.once(signal, () => void service.close().then(() => process.exit(0)));
} catch (error) {
  if (!(error instanceof StartError)) throw error;
  console.error(error.message);
  process.exit(1);
}
