// npm run bench [NAME ...]: runs the measurements in bench/, each a file whose default export prints its figures.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { setUpToTest } from './setup.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const ending = '.bench.ts';
const names = readdirSync(join(root, 'bench'))
  .filter((file) => file.endsWith(ending))
  .map((file) => file.slice(0, -ending.length))
  .toSorted();
const wanted = process.argv.slice(2);
const unknown = wanted.filter((name) => !names.includes(name));
if (unknown.length) {
  console.error(`No such measurement: ${unknown.join(', ')}. There are: ${names.join(', ')}.`);
  process.exit(1);
}
setUpToTest();

const { build } = await import('esbuild');
for (const name of wanted.length ? wanted : names) {
  const outfile = join(root, `.cache/bench/${name}.mjs`);
  await build({
    entryPoints: [join(root, 'bench', name + ending)],
    outfile,
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
    loader: { '.rules': 'text' },
    logLevel: 'warning',
  });
  console.log(`\n${name}`);
  const { default: measure } = await import(pathToFileURL(outfile).href);
  await measure();
}
process.exit(0);
