// A Vite plugin: `import text from './file.ts?bundled'` gives a script or a style sheet, with all that it imports,
// as one string. Exported web pages carry their code this way.
import { dirname, resolve } from 'node:path';
import { build } from 'esbuild';

const QUERY = '?bundled';
const PREFIX = '\0bundled:';
/** Keeps Vite's own CSS and TypeScript plugins away from the module. */
const SUFFIX = '.js';
/** Exported pages are opened in the reader's browser, which may be years old. */
const READERS_BROWSERS = ['chrome100', 'firefox100', 'safari15'];

/** @type {import('vite').Plugin} */
export const bundleAsText = {
  name: 'bundle-as-text',
  enforce: 'pre',
  resolveId(source, importer) {
    if (!importer || !source.endsWith(QUERY)) return undefined;
    return PREFIX + resolve(dirname(importer), source.slice(0, -QUERY.length)) + SUFFIX;
  },
  async load(id) {
    if (!id.startsWith(PREFIX)) return undefined;
    const { outputFiles } = await build({
      entryPoints: [id.slice(PREFIX.length, -SUFFIX.length)],
      bundle: true,
      minify: true,
      write: false,
      format: 'iife',
      target: READERS_BROWSERS,
    });
    return `export default ${JSON.stringify(outputFiles[0]?.text)};`;
  },
};
