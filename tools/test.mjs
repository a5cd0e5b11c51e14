// ./test: everything that CI runs, on a fresh clone too. The last line counts what passed and what failed.
import { spawnSync } from 'node:child_process';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { bzip2, chromium, eastAsianFonts, firefox, installPackages, installPrograms } from './machine.mjs';
import { installSpeechModels } from './speechModels.mjs';

installPackages();
await installSpeechModels();
installPrograms([chromium, firefox, eastAsianFonts, bzip2]);

const reports = fs.mkdtempSync(path.join(os.tmpdir(), 'parlevo-test-'));
const { check } = await import('./check.mjs');

const counts = [
  countSteps(await check()),
  vitest('node', 'Logic and service'),
  vitest('browser', 'Pieces in the browser'),
  playwright(),
];
fs.rmSync(reports, { recursive: true, force: true });

const total = (name) => counts.reduce((sum, count) => sum + count[name], 0);
console.log(`\n${total('passed')} passed, ${total('failed')} failed`);
process.exit(total('failed') === 0 ? 0 : 1);

function countSteps(steps) {
  return { passed: steps.filter(({ ok }) => ok).length, failed: steps.filter(({ ok }) => !ok).length };
}

function vitest(project, title) {
  const file = path.join(reports, `${project}.json`);
  return countReport(
    title,
    file,
    [
      'vitest',
      'run',
      '--project',
      project,
      '--reporter=default',
      '--reporter=json',
      `--outputFile.json=${file}`,
    ],
    {},
    (report) => ({
      passed: report.numPassedTests,
      // A file that can't even be loaded fails without failing a test.
      failed:
        report.numFailedTests +
        report.testResults.filter((one) => one.status === 'failed' && one.assertionResults.length === 0)
          .length,
    }),
  );
}

function playwright() {
  const file = path.join(reports, 'e2e.json');
  const env = { PLAYWRIGHT_JSON_OUTPUT_NAME: file };
  return countReport(
    'Whole program',
    file,
    ['playwright', 'test', '--reporter=list,json'],
    env,
    ({ stats, errors }) => ({
      passed: stats.expected + stats.flaky,
      failed: stats.unexpected + errors.length,
    }),
  );
}

/** Runs a test program and reads its report; a program that fails without a failed test counts as one. */
function countReport(title, file, command, env, read) {
  console.log(`\n${title}`);
  const { status } = spawnSync('npx', ['--no-install', ...command], {
    stdio: ['ignore', 'inherit', 'inherit'],
    env: { ...process.env, ...env },
  });
  const count = fs.existsSync(file)
    ? read(JSON.parse(fs.readFileSync(file, 'utf8')))
    : { passed: 0, failed: 0 };
  return status === 0 || count.failed > 0 ? count : { ...count, failed: 1 };
}
