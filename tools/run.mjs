// ./run: installs what is missing, builds the client if its sources changed, and starts the service that serves it.
import { spawn } from 'node:child_process';
import { buildClient, installPackages, installPrograms, speaker, speechRecogniser } from './machine.mjs';

try {
  installPackages();
  installPrograms(process.argv.includes('--demo') ? [speechRecogniser, speaker] : [speechRecogniser]);
  buildClient();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}

const service = spawn(process.execPath, ['--import', 'tsx', 'service/main.ts', ...process.argv.slice(2)], {
  stdio: 'inherit',
});
// Ctrl-C reaches the service by itself, as a member of the same group; this process only waits for its end.
process.on('SIGINT', () => {});
process.on('SIGTERM', () => service.kill('SIGTERM'));
service.on('exit', (code, signal) => process.exit(signal ? 0 : (code ?? 0)));
