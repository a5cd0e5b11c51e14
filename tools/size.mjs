// npm run size: what a browser loads before the sign-in page stands, compressed. Fails past the limits.
import fs from 'node:fs';
import path from 'node:path';
import { gzipSync } from 'node:zlib';
import { buildClient, installPackages } from './machine.mjs';

/** Two seconds on a slow mobile connection; React, router, i18next and zustand alone are 116 kB. */
const limit = 200_000;
/** The rules of eleven drawn skins come on top, since the first frame may need any of them. */
const limitWithSkins = 235_000;

/** What the sign-in page needs, each with all that it imports. One dictionary comes with the first load. */
const needed = ['index.html', 'src/pages/account/LoginPage.tsx', 'src/i18n/zh.ts'];

try {
  installPackages();
  buildClient();
  measure();
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
}

function measure() {
  const files = filesOf(needed).map((file) => {
    const content = fs.readFileSync(path.join('dist', file));
    const size = sizeOf(content);
    return { file, size, ofSkins: file.endsWith('.css') ? size - sizeOf(withoutSkins(String(content))) : 0 };
  });
  if (process.argv.includes('--list')) {
    for (const { file, size } of files.toSorted((a, b) => b.size - a.size))
      console.log(`${kB(size).padStart(9)}  ${file}`);
  }
  const total = files.reduce((sum, { size }) => sum + size, 0);
  const plain = total - files.reduce((sum, { ofSkins }) => sum + ofSkins, 0);
  console.log(`The sign-in page loads ${kB(total)} (gzip); ${kB(limitWithSkins)} is the limit.`);
  console.log(`Without the skins’ rules it is ${kB(plain)}; ${kB(limit)} is the limit.`);
  if (total > limitWithSkins || plain > limit) process.exitCode = 1;
}

/** What these pieces of the build consist of, all that they import included. */
function filesOf(entries) {
  const manifest = JSON.parse(fs.readFileSync('dist/.vite/manifest.json', 'utf8'));
  const files = new Set(['index.html']);
  const seen = new Set();
  const collect = (name) => {
    if (seen.has(name)) return;
    seen.add(name);
    const { file, css = [], imports = [] } = manifest[name];
    files.add(file);
    css.forEach((style) => files.add(style));
    imports.forEach(collect);
  };
  for (const entry of entries) {
    if (!manifest[entry])
      throw new Error(
        `The build has no piece “${entry}”: tools/size.mjs should name what the sign-in page loads.`,
      );
    collect(entry);
  }
  return [...files];
}

/** The skins' rules stand in a layer of their own. */
function withoutSkins(styles) {
  const start = styles.indexOf('@layer skins{');
  if (start < 0) return styles;
  let end = styles.indexOf('{', start) + 1;
  for (let depth = 1; depth > 0 && end < styles.length; end++) {
    if (styles[end] === '{') depth++;
    else if (styles[end] === '}') depth--;
  }
  return styles.slice(0, start) + withoutSkins(styles.slice(end));
}

function sizeOf(content) {
  return gzipSync(content, { level: 9 }).length;
}

function kB(bytes) {
  return `${(bytes / 1000).toFixed(1)} kB`;
}
