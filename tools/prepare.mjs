// Before ./run starts the service: installs what is missing, and builds the client if its sources changed.
import { buildClient, installPackages, installPrograms, speaker, speechRecogniser } from './machine.mjs';

try {
  installPackages();
  installPrograms(process.argv.includes('--demo') ? [speechRecogniser, speaker] : [speechRecogniser]);
  buildClient();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
