import { fileURLToPath } from 'node:url';

const from = (/** @type {string} */ path) => fileURLToPath(new URL(`../${path}`, import.meta.url));

/** Every script and page that the build makes, under the name that it gets in `out`. */

/** Pages, with the scripts and workers that they name: `out/pages/NAME.html`. */
export const pages = {
  index: from('page/entries/index.html'),
};

/** The desktop process: `out/desktop/NAME.js`. */
export const desktop = {
  main: from('desktop/main.ts'),
};

/** One script for each kind of window, sandboxed: `out/desktop/NAME.js`. */
export const preload = {
  'preload-main': from('desktop/preload/main.ts'),
  'preload-recorder': from('desktop/preload/recorder.ts'),
};

/** What takes the place of Electron where its binary cannot be had: `out/standin/NAME.js`. */
export const standin = {
  register: from('standin/electron/register.ts'),
  electron: from('standin/electron/electron.ts'),
  'main-world': from('standin/electron/page/main-world.ts'),
  'preload-world': from('standin/electron/page/preload-world.ts'),
};
