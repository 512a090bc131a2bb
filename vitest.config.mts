import { availableParallelism } from 'node:os';
import { fileURLToPath } from 'node:url';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { bundleAsText } from './scripts/bundle-as-text.mjs';
import { findChromium } from './scripts/find-program.mjs';
import { pagePackages } from './scripts/imports.mjs';

const root = fileURLToPath(new URL('.', import.meta.url));
const alias = [{ find: /^#/, replacement: root }];
/** Imports access rules as a string. */
const rulesAsText = {
  name: 'rules-as-text',
  transform: (code: string, file: string) =>
    file.endsWith('.rules') ? `export default ${JSON.stringify(code)}` : undefined,
};
const ignored = ['**/node_modules/**', 'out/**', '.cache/**'];
const recordingJourneys = 'e2e/recording/*.test.ts';
/** Generous timeouts: a passing journey never waits this long, but machines differ. */
const journeys = {
  testTimeout: 240_000,
  hookTimeout: 120_000,
  expect: { poll: { timeout: 30_000 } },
};

export default defineConfig({
  cacheDir: '.cache/vitest',
  test: {
    projects: [
      {
        resolve: { alias },
        plugins: [rulesAsText],
        test: {
          name: 'unit',
          include: ['**/*.test.ts'],
          exclude: [...ignored, '**/*.page.test.*', 'e2e/**'],
          // Some hash passwords or encode video, which is slow on a busy machine.
          testTimeout: 120_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 30_000 } },
        },
      },
      {
        resolve: { alias },
        plugins: [react(), tailwindcss(), bundleAsText, rulesAsText],
        // A package that Vite discovers during a run reloads the page and fails the tests. Its own scan misses
        // workers, and is skipped while the cache is warm.
        optimizeDeps: { include: pagePackages() },
        test: {
          name: 'page',
          globalSetup: 'cloud/server/testing/for-pages.ts',
          include: ['**/*.page.test.ts', '**/*.page.test.tsx'],
          exclude: ignored,
          // Each worker has a browser context, and so a page storage, of its own.
          maxWorkers: Math.max(1, Math.min(4, availableParallelism() >> 1)),
          setupFiles: 'page/outside/testing/clear-storage.ts',
          testTimeout: 120_000,
          expect: { poll: { timeout: 30_000 } },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              // Some tests call `gc`.
              launchOptions: { executablePath: findChromium(), args: ['--js-flags=--expose-gc'] },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        resolve: { alias },
        plugins: [rulesAsText],
        test: {
          ...journeys,
          name: 'e2e',
          include: ['e2e/**/*.test.ts'],
          exclude: [...ignored, recordingJourneys],
          // Each runs a program, a browser and a screen.
          maxWorkers: Math.max(1, Math.min(3, availableParallelism() >> 1)),
        },
      },
      {
        resolve: { alias },
        plugins: [rulesAsText],
        test: {
          ...journeys,
          name: 'recording',
          include: [recordingJourneys],
          // These capture a screen in real time, so they run alone, after the others.
          maxWorkers: 1,
          sequence: { groupOrder: 9 },
        },
      },
    ],
  },
});
