import { fileURLToPath } from 'node:url';

const from = (/** @type {string} */ path) => fileURLToPath(new URL(`../${path}`, import.meta.url));

/** All build entry points, keyed by their name in `out`. */

/** Pages, with the scripts and workers that they reference: `out/pages/NAME.html`. */
export const pages = {
  index: from('page/entries/index.html'),
};

/** The desktop process: `out/desktop/NAME.js`. */
export const desktop = {
  main: from('desktop/main.ts'),
  picker: from('desktop/signin/picker/page-script.ts'),
  'ai-reader': from('cloud/server/ai/readers/reader.worker.ts'),
};

/** One script for each kind of window, sandboxed: `out/desktop/NAME.js`. */
export const preload = {
  'preload-main': from('desktop/preload/main.ts'),
  'preload-picker': from('desktop/preload/picker.ts'),
  'preload-recorder': from('desktop/preload/recorder.ts'),
  'preload-countdown': from('desktop/preload/countdown.ts'),
  'preload-overlay': from('desktop/preload/overlay.ts'),
};

/** Replaces Electron where its binary is unavailable: `out/standin/NAME.js`. */
export const standin = {
  register: from('standin/electron/register.ts'),
  electron: from('standin/electron/electron.ts'),
  'main-world': from('standin/electron/page/main-world.ts'),
  'preload-world': from('standin/electron/page/preload-world.ts'),
};
