// Brings this machine to the point where Parlevo can run: packages, the built client, Debian's programs.
import { execFileSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { chromiumPath } from './chromium.mjs';
import { firefoxPath } from './firefox.mjs';
import { findProgram } from './programs.mjs';

const packagesStamp = 'node_modules/.parlevo-packages';
const clientStamp = 'node_modules/.parlevo-client';
/** Long enough for the updates that a new machine begins its life with. */
const aptPatienceMs = 10 * 60 * 1000;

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
  const command = `${isRoot() ? '' : 'sudo '}apt-get install ${packages.join(' ')}`;
  if (canInstallPrograms()) {
    console.log(`Installing ${missing.map(({ name }) => name).join(' and ')} …`);
    const update = aptGet('update');
    const installation = aptGet('install', '-y', '--no-install-recommends', ...packages);
    // An installation often fails for what went wrong before it.
    if (installation.failed)
      for (const { lastWords } of [update, installation]) if (lastWords) console.log(`apt-get: ${lastWords}`);
  }
  for (const { name, without, isThere } of missing) {
    if (!isThere()) console.log(`${name} is not installed: ${without}. On Debian: ${command}`);
  }
}

export function canInstallPrograms() {
  return isRoot() && onPath('apt-get');
}

function isRoot() {
  return process.getuid?.() === 0;
}

/** Waits while another apt-get is at work. */
function aptGet(...args) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C' };
  const patientUntil = Date.now() + aptPatienceMs;
  for (let isFirst = true; ; isFirst = false) {
    const { status, stderr } = spawnSync('apt-get', args, {
      env,
      encoding: 'utf8',
      stdio: ['ignore', 'ignore', 'pipe'],
    });
    const isLocked = status !== 0 && /could not get lock|unable to (acquire|lock)/i.test(stderr);
    if (!isLocked || Date.now() > patientUntil)
      return { failed: status !== 0, lastWords: stderr.trim().split('\n').at(-1) };
    if (isFirst) console.log('Another apt-get is at work; waiting for it …');
    spawnSync('sleep', ['2']);
  }
}

export const speaker = {
  name: 'The speech synthesiser',
  packages: ['espeak-ng'],
  without: 'the recordings of the sample data hum instead of speaking',
  isThere: () => onPath('espeak-ng'),
};

export const voicePrompts = {
  name: 'The voice of a telephone system',
  packages: ['asterisk-core-sounds-en', 'asterisk-core-sounds-en-g722', 'ffmpeg'],
  without: 'how well and how soon words are understood can’t be measured',
  texts: '/usr/share/doc/asterisk-core-sounds-en/core-sounds-en.txt.gz',
  sounds: '/usr/share/asterisk/sounds/en_US_f_Allison',
  isThere: () =>
    onPath('ffmpeg') &&
    fs.existsSync(voicePrompts.texts) &&
    fs.existsSync(`${voicePrompts.sounds}/hello.g722`),
};

export const bzip2 = {
  name: 'bzip2',
  packages: ['bzip2'],
  without: 'the speech models of other languages can’t be unpacked',
  isThere: () => onPath('bzip2'),
};

export const chromium = {
  name: 'Chromium',
  packages: ['chromium-headless-shell'],
  without: 'the tests in the browser can’t run (PARLEVO_CHROMIUM may name another one)',
  isThere: () => Boolean(chromiumPath()),
};

export const firefox = {
  name: 'Firefox',
  packages: ['firefox-esr'],
  without: 'the test in Firefox is left out (PARLEVO_FIREFOX may name another one)',
  isThere: () => Boolean(firefoxPath()),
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
  return findProgram(program) !== undefined;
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
