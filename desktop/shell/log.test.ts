/*
 * Bundles a small script around the logger, runs it in a child Node process and checks that it
 * exits cleanly with nothing on standard error.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { buildSync } from 'esbuild';
import { expect, test } from 'vitest';

test('logging is harmless after the terminal has gone', async () => {
  const { outputFiles } = buildSync({
    stdin: {
      contents: `import { ignoreClosedOutput, log } from './log';
        ignoreClosedOutput();
        process.stdin.resume().on('end', () => {
          for (const delay of [0, 10, 20]) setTimeout(log, delay, 'still here');
        });`,
      resolveDir: fileURLToPath(new URL('.', import.meta.url)),
    },
    bundle: true,
    platform: 'node',
    write: false,
  });
  const child = spawn(process.execPath, ['-e', outputFiles[0]?.text ?? '']);
  let errors = '';
  child.stderr.on('data', (text) => (errors += text));
  // The order matters: the child logs only once its input ends, so its output pipe is already
  // closed by then.
  child.stdout.destroy();
  child.stdin.end();
  const [code] = await once(child, 'close');
  expect({ code, errors }).toEqual({ code: 0, errors: '' });
});
