// npm run bench [NAME ...]: runs the benchmarks in bench/. Each is a file whose default export prints its figures.
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { setUpToTest } from './setup.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const suffix = '.bench.ts';
const files = new Map(
  readdirSync(join(root, 'bench'), { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith(suffix))
    .toSorted()
    .map((file) => [basename(file, suffix), file]),
);
const names = [...files.keys()];
const wanted = process.argv.slice(2);
const unknown = wanted.filter((name) => !names.includes(name));
if (unknown.length) {
  console.error(`Unknown benchmark: ${unknown.join(', ')}. Available: ${names.join(', ')}.`);
  process.exit(1);
}
setUpToTest();

const { build } = await import('esbuild');

/**
 * Runs a benchmark in its own process, so that a crash cannot stop the others. Returns whether it succeeded.
 * @param {string} name
 */
async function run(name) {
  const outfile = join(root, `.cache/bench/${name}.mjs`);
  // Exits explicitly: cloud clients keep timers alive.
  const contents = `import measure from ${JSON.stringify(`./${files.get(name)}`)}; await measure(); process.exit();`;
  try {
    await build({
      stdin: { contents, resolveDir: join(root, 'bench') },
      outfile,
      bundle: true,
      platform: 'node',
      format: 'esm',
      packages: 'external',
      loader: { '.rules': 'text' },
      sourcemap: true,
      logLevel: 'warning',
    });
  } catch {
    return false; // esbuild has printed the errors.
  }
  const args = ['--enable-source-maps', outfile];
  return spawnSync(process.execPath, args, { cwd: root, stdio: 'inherit' }).status === 0;
}

const failed = [];
for (const name of wanted.length ? wanted : names) {
  console.log(`\n${name}`);
  if (!(await run(name))) failed.push(name);
}
if (failed.length) {
  console.error(`\nFailed: ${failed.join(', ')}`);
  process.exitCode = 1;
}
