// Builds everything into out/: the pages, the desktop process, the preload scripts, the Electron stand-in and
// the locale files that ship with the app.
import { cpSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { build as esbuild } from 'esbuild';
import { build as vite } from 'vite';
import { desktop, preload, standin } from './entries.mjs';
import { builtStamp } from './setup.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));

/** @type {import('esbuild').BuildOptions} */
const common = {
  absWorkingDir: root,
  bundle: true,
  format: 'cjs',
  platform: 'node',
  target: 'node20',
  sourcemap: true,
  logLevel: 'warning',
  loader: { '.rules': 'text' },
};

const started = new Date();
cpSync(`${root}locales`, `${root}out/app/locales`, {
  recursive: true,
  filter: (path) => /locales$|\.json$/.test(path),
});
await Promise.all([
  vite({ configFile: `${root}vite.config.mts`, logLevel: 'warn' }),
  esbuild({ ...common, entryPoints: desktop, outdir: 'out/desktop', packages: 'external' }),
  esbuild({ ...common, entryPoints: preload, outdir: 'out/desktop', external: ['electron'] }),
  esbuild({ ...common, entryPoints: standin, outdir: 'out/standin', packages: 'external' }),
]);
// The fonts of the PDF export may only be passed on with their licences.
const fonts = `${root}node_modules/@expo-google-fonts`;
for (const family of readdirSync(fonts)) {
  cpSync(`${fonts}/${family}/LICENSE_FONT`, `${root}out/pages/licenses/${family}.txt`);
}
writeFileSync(builtStamp, '');
utimesSync(builtStamp, started, started);
