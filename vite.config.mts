import { fileURLToPath } from 'node:url';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { bundleAsText } from './scripts/bundle-as-text.mjs';
import { pages } from './scripts/entries.mjs';

const root = fileURLToPath(new URL('.', import.meta.url));

/** Without its first script a page would begin with a flash of white in a dark theme. */
const paintAfterFirstScript: Plugin = {
  name: 'paint-after-first-script',
  transformIndexHtml: {
    order: 'post',
    handler: (html) =>
      html.replaceAll('<script type="module"', '<script type="module" blocking="render"'),
  },
};

/** Builds the pages. The desktop process and the preload scripts are built by scripts/build.mjs. */
export default defineConfig({
  root: `${root}page/entries`,
  base: './',
  cacheDir: `${root}.cache/vite`,
  resolve: { alias: [{ find: /^#/, replacement: root }] },
  plugins: [react(), tailwindcss(), bundleAsText, paintAfterFirstScript],
  worker: { format: 'es' },
  build: {
    // `/assets/` belongs to the program's own sounds and pictures.
    assetsDir: 'built',
    outDir: `${root}out/pages`,
    emptyOutDir: true,
    target: 'chrome140',
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 2000,
    rolldownOptions: { input: pages },
  },
});
