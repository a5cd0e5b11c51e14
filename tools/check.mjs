// npm run check: types, lint with the layers, formatting, whether the generated schema is the one of proto/, whether every
// computer can tell the files apart, whether each skin keeps to itself, and how much the first page loads.
import { spawn } from 'node:child_process';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { parse } from 'postcss';

const steps = {
  types: () => run('tsc', ['--noEmit', '-p', '.']),
  lint: () => run('oxlint', ['--deny-warnings']),
  formatting: () => run('prettier', ['--check', '--log-level=warn', '.']),
  schema: checkSchema,
  names: checkNames,
  skins: checkSkins,
  size: () => run(process.execPath, ['tools/size.mjs']),
};

/** Runs all steps side by side; answers the names of those that failed. */
export async function check() {
  const results = await Promise.all(
    Object.entries(steps).map(async ([name, step]) => {
      const { ok, output } = await step();
      console.log(`${ok ? '✓' : '✗'} ${name}${ok ? '' : `\n${output}`}`);
      return { name, ok };
    }),
  );
  return results;
}

async function checkSchema() {
  const fresh = fs.mkdtempSync(path.join(os.tmpdir(), 'parlevo-schema-'));
  try {
    const lint = await run('buf', ['lint']);
    if (!lint.ok) return lint;
    const generated = await run('buf', ['generate', '--output', fresh]);
    if (!generated.ok) return generated;
    const difference = await run('diff', ['-r', path.join(fresh, 'src/schema/gen'), 'src/schema/gen']);
    return difference.ok
      ? difference
      : {
          ok: false,
          output: `src/schema/gen is not what proto/ says: npm run schema:generate\n${difference.output}`,
        };
  } finally {
    fs.rmSync(fresh, { recursive: true, force: true });
  }
}

/** Where small and capital letters are the same, as on most Macs, an import of `Clock` would find `clock.ts` first. */
function checkNames() {
  const known = new Map();
  const twins = [];
  for (const file of fs.readdirSync('src', { recursive: true }).filter((name) => /\.tsx?$/.test(name))) {
    const name = file.replace(/\.tsx?$/, '').toLowerCase();
    if (known.has(name)) twins.push(`src/${file} and src/${known.get(name)} differ only in capital letters`);
    known.set(name, file);
  }
  return { ok: twins.length === 0, output: twins.join('\n') };
}

/** A rule without its skin in front would reach into all the others. */
function checkSkins() {
  const strays = [];
  for (const skin of fs.readdirSync('src/skins')) {
    // The kit is what drawn skins share.
    if (skin === 'kit' || !fs.statSync(`src/skins/${skin}`).isDirectory()) continue;
    const scope = `html[data-skin='${skin}']`;
    for (const name of fs.readdirSync(`src/skins/${skin}`).filter((name) => name.endsWith('.css'))) {
      const file = `src/skins/${skin}/${name}`;
      for (const rule of outerRules(parse(fs.readFileSync(file, 'utf8')))) {
        for (const selector of rule.selectors)
          if (!selector.startsWith(scope))
            strays.push(`${file}:${rule.source.start.line}: “${selector}” should begin with ${scope}`);
      }
    }
  }
  return { ok: strays.length === 0, output: strays.join('\n') };
}

/** The rules in layers and media queries too, but not those nested in others. */
function outerRules({ nodes = [] }) {
  return nodes.flatMap((node) => {
    if (node.type === 'rule') return node;
    return node.name === 'keyframes' ? [] : outerRules(node);
  });
}

function run(command, args) {
  const env = {
    ...process.env,
    PATH: `${path.resolve('node_modules/.bin')}${path.delimiter}${process.env.PATH}`,
  };
  return new Promise((resolve) => {
    const child = spawn(command, args, { env, stdio: ['ignore', 'pipe', 'pipe'] });
    let output = '';
    child.stdout.on('data', (data) => (output += data));
    child.stderr.on('data', (data) => (output += data));
    child.on('error', (error) => resolve({ ok: false, output: error.message }));
    child.on('close', (code) => resolve({ ok: code === 0, output }));
  });
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  const results = await check();
  process.exit(results.every(({ ok }) => ok) ? 0 : 1);
}
