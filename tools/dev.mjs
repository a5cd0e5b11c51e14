// npm run dev: the service and the client, both taking up changes as they are saved.
import { spawn } from 'node:child_process';
import { installPackages } from './machine.mjs';
import { installSpeechModels } from './speechModels.mjs';

installPackages();
await installSpeechModels();
// Without npx in between, which would end alone and leave its program running.
const programs = [
  start(
    'node_modules/tsx/dist/cli.mjs',
    'watch',
    '--clear-screen=false',
    'service/main.ts',
    ...process.argv.slice(2),
  ),
  start('node_modules/vite/bin/vite.js', '--clearScreen', 'false'),
];

// Each is told once: at a second signal tsx kills the service instead of letting it finish.
let ending = false;
process.on('SIGTERM', endAll);
programs.forEach((program) => program.on('exit', endAll));
// Ctrl-C reaches the programs by itself.
process.on('SIGINT', () => (ending = true));

function endAll() {
  if (ending) return;
  ending = true;
  programs.forEach((program) => program.kill('SIGTERM'));
}

function start(...script) {
  return spawn(process.execPath, script, { stdio: 'inherit' });
}
