// Before ./run starts the service: installs what is missing, and builds the client if its sources changed.
import { buildClient, installPackages, installPrograms, speaker } from './machine.mjs';
import { installSpeechModels } from './speechModels.mjs';

try {
  installPackages();
  await installSpeechModels();
  if (process.argv.includes('--demo')) installPrograms([speaker]);
  buildClient();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
