// npm run size: what a browser loads before the sign-in page stands, compressed. Fails past the limit.
import fs from 'node:fs';
import path from 'node:path';
import { gzipSync } from 'node:zlib';

/**
 * 200 kB are two seconds on a slow mobile connection (React, router, i18next and zustand alone are 116 kB); the rules of
 * eleven drawn skins may add 35 kB.
 */
const limit = 235_000;

/** What the sign-in page needs, each with all that it imports. One dictionary comes with the first load. */
const needed = ['index.html', 'src/pages/account/LoginPage.tsx', 'src/i18n/zh.ts'];

const manifest = JSON.parse(fs.readFileSync('dist/.vite/manifest.json', 'utf8'));
const files = new Set(['index.html']);
const seen = new Set();
for (const entry of needed) {
  if (!manifest[entry]) {
    console.error(
      `The build has no piece “${entry}”: tools/size.mjs should name what the sign-in page loads.`,
    );
    process.exitCode = 1;
  } else collect(entry);
}
const sizes = [...files].map((file) => ({
  file,
  size: gzipSync(fs.readFileSync(path.join('dist', file)), { level: 9 }).length,
}));
const total = sizes.reduce((sum, { size }) => sum + size, 0);
if (process.argv.includes('--list')) {
  for (const { file, size } of sizes.toSorted((a, b) => b.size - a.size))
    console.log(`${kB(size).padStart(9)}  ${file}`);
}
console.log(`The sign-in page loads ${kB(total)} (gzip); ${kB(limit)} is the limit.`);
if (total > limit) process.exitCode = 1;

function collect(name) {
  if (seen.has(name)) return;
  seen.add(name);
  const { file, css = [], imports = [] } = manifest[name];
  files.add(file);
  css.forEach((style) => files.add(style));
  imports.forEach(collect);
}

function kB(bytes) {
  return `${(bytes / 1000).toFixed(1)} kB`;
}
