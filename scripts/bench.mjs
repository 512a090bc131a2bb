// npm run bench [NAME ...]: runs the measurements in bench/, each a file whose default export prints its figures.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { setUp } from './setup.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
setUp('test');

const { build } = await import('esbuild');
const wanted = process.argv.slice(2);
for (const file of readdirSync(join(root, 'bench')).toSorted()) {
  const name = file.replace('.bench.ts', '');
  if (name === file || (wanted.length && !wanted.includes(name))) continue;
  const outfile = join(root, `.cache/bench/${name}.mjs`);
  await build({
    entryPoints: [join(root, 'bench', file)],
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
