/*
 * Builds a lock file that names a zombie process and expects the lock to be taken all the same. A
 * zombie keeps its pid and start time in /proc, so its state alone shows that it has ended.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { acquireInstanceLock } from './single-instance';

test('the lock of a dead process that nobody has reaped is taken over', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-lock-'));
  // `sleep` inherits the shell's child and never waits for it.
  const parent = spawn('sh', ['-c', 'sleep 0.2 & echo $!; exec sleep 60']);
  onTestFinished(() => {
    parent.kill();
    rmSync(folder, { recursive: true });
  });
  const pid = Number(await once(parent.stdout, 'data'));
  // Field 2 is the state and field 21 the start time; splitting at spaces works because the
  // command name has none.
  const status = () => readFileSync(`/proc/${pid}/stat`, 'utf8').split(' ');
  await expect.poll(() => status()[2]).toBe('Z');
  writeFileSync(join(folder, 'running'), `${pid} ${status()[21]}`);
  expect(acquireInstanceLock(folder, null, () => {})).toBe(true);
});
