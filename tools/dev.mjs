// npm run dev: the service and the client, both taking up changes as they are saved.
import { spawn } from 'node:child_process';
import { installPackages } from './machine.mjs';

installPackages();
const programs = [
  spawn('npx', ['tsx', 'watch', '--clear-screen=false', 'service/main.ts', ...process.argv.slice(2)], {
    stdio: 'inherit',
  }),
  spawn('npx', ['vite', '--clearScreen', 'false'], { stdio: 'inherit' }),
];
const endAll = () => programs.forEach((program) => program.kill('SIGTERM'));
process.on('SIGINT', endAll);
process.on('SIGTERM', endAll);
programs.forEach((program) => program.on('exit', endAll));
