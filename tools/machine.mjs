// Brings this machine to the point where Parlevo can run: packages, the built client, Debian's programs.
import { execFileSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { chromiumPath } from './chromium.mjs';

const packagesStamp = 'node_modules/.parlevo-packages';
const clientStamp = 'node_modules/.parlevo-client';

/** Installs the packages of package-lock.json, unless this machine has just these. */
export function installPackages() {
  // Native modules are built for one version of Node.
  const wanted = createHash('sha256')
    .update(fs.readFileSync('package-lock.json'))
    .update(process.version)
    .digest('hex');
  if (read(packagesStamp) === wanted) return;
  console.log('Installing packages (once, about a minute) …');
  // An installation that is broken off must not pass for a finished one.
  fs.rmSync(packagesStamp, { force: true });
  run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
  fs.writeFileSync(packagesStamp, wanted);
}

/** Builds the client, unless dist/ holds just this state of the sources. */
export function buildClient() {
  const sources = ['index.html', 'package-lock.json', 'vite.config.ts', 'src', 'public'].flatMap(filesOf);
  const hash = createHash('sha256').update(JSON.stringify(buildValues()));
  for (const file of sources) {
    const { size, mtimeMs } = fs.statSync(file);
    hash.update(`${file} ${size} ${mtimeMs}\n`);
  }
  const wanted = hash.digest('hex');
  if (fs.existsSync('dist/index.html') && read(clientStamp) === wanted) return;
  console.log('Building the client …');
  run('npm', ['run', '--silent', 'build']);
  fs.writeFileSync(clientStamp, wanted);
}

/** Installs what is missing of Debian's packages; where that can't be done, says which command would. */
export function installPrograms(programs) {
  const missing = programs.filter(({ isThere }) => !isThere());
  if (missing.length === 0) return;
  const packages = missing.flatMap((program) => program.packages);
  const isRoot = process.getuid?.() === 0;
  const command = `${isRoot ? '' : 'sudo '}apt-get install ${packages.join(' ')}`;
  if (isRoot && onPath('apt-get')) {
    console.log(`Installing ${missing.map(({ name }) => name).join(' and ')} …`);
    const quiet = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
    spawnSync('apt-get', ['update'], quiet);
    spawnSync('apt-get', ['install', '-y', '--no-install-recommends', ...packages], quiet);
  }
  for (const { name, without, isThere } of missing) {
    if (!isThere()) console.log(`${name} is not installed: ${without}. On Debian: ${command}`);
  }
}

export const speechRecogniser = {
  name: 'The speech recogniser',
  packages: ['pocketsphinx', 'pocketsphinx-en-us'],
  without: 'recordings are kept, but get no transcript',
  isThere: () => onPath('pocketsphinx_continuous'),
};

export const speaker = {
  name: 'The speech synthesiser',
  packages: ['espeak-ng'],
  without: 'the recordings of the sample data hum instead of speaking',
  isThere: () => onPath('espeak-ng'),
};

export const chromium = {
  name: 'Chromium',
  packages: ['chromium'],
  without: 'the tests in the browser can’t run (PARLEVO_CHROMIUM may name another one)',
  isThere: () => Boolean(chromiumPath()),
};

export const eastAsianFonts = {
  name: 'A font for Chinese, Japanese and Korean',
  packages: ['fonts-noto-cjk'],
  without: 'texts in these languages are not measured as their readers see them',
  // Other systems bring one.
  isThere: () =>
    !onPath('apt-get') || spawnSync('fc-list', [':lang=zh'], { encoding: 'utf8' }).stdout?.trim(),
};

function buildValues() {
  return Object.entries(process.env).filter(([name]) => name.startsWith('PARLEVO_BUILD_'));
}

function onPath(program) {
  return (process.env.PATH ?? '')
    .split(path.delimiter)
    .some((folder) => fs.existsSync(path.join(folder, program)));
}

function filesOf(entry) {
  if (!fs.existsSync(entry)) return [];
  if (!fs.statSync(entry).isDirectory()) return [entry];
  return fs
    .readdirSync(entry)
    .toSorted()
    .flatMap((name) => filesOf(path.join(entry, name)));
}

function read(file) {
  return fs.existsSync(file) ? fs.readFileSync(file, 'utf8') : '';
}

function run(command, args) {
  try {
    execFileSync(command, args, { stdio: ['ignore', 'inherit', 'inherit'] });
  } catch {
    throw new Error(`“${command} ${args.join(' ')}” failed; the lines above say why.`);
  }
}
