/*
 * Tests the files that a page shares with media jobs, on a real disk and with real processes. The
 * setup calls only register hooks, and `isolateMediaJobs` comes first because its hook makes the
 * temporary folder in which the page's folder is then opened.
 */
import { existsSync, readFileSync, readdirSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { isCancel } from '#model/errors';
import { writeToMediaFile, createMediaFile } from './shared-files';
import { recording } from './testing/inspect';
import { closePageFolder, openPageFolder, pathOf, share } from './testing/shared';
import {
  isRunning,
  isolateMediaJobs,
  jobsFolder,
  replaceTool,
  scratchPath,
} from './testing/workspace';
import { trimVideo } from './trim';

vi.mock('electron', () => import('../shell/testing/electron'));
isolateMediaJobs();
openPageFolder();

test('a file grows part by part, whatever its name', async () => {
  // Climbs out of the folder, and has 300 characters in its repeated part alone, more than common
  // file systems allow.
  const name = `../${'long '.repeat(60)}.webm`;
  const file = await share({ bufferData: Buffer.from('one '), name });
  await writeToMediaFile(file.fileId, 4, Buffer.from('two'));
  expect(readFileSync(pathOf(file), 'utf8')).toBe('one two');
  expect(readdirSync(jobsFolder())).toHaveLength(1);
});

test('closing the folder ends the jobs that work there, and removes its files', async () => {
  const pidFile = scratchPath();
  // The move keeps the poll from seeing a half-written pid, and `exec` lets `sleep` keep the
  // shell's pid.
  replaceTool(
    'ffmpeg',
    `echo $$ > "${pidFile}.new"; mv "${pidFile}.new" "${pidFile}"; exec sleep 600`,
  );
  const videoFile = await share(recording('mono'));
  const trimmed = trimVideo({ videoFile, startTime: 0, endTime: 1 }).catch(
    (error: unknown) => error,
  );
  await expect.poll(() => existsSync(pidFile)).toBe(true);
  await closePageFolder();
  expect(await trimmed).toSatisfy(isCancel);
  expect(isRunning(Number(readFileSync(pidFile, 'utf8')))).toBe(false);
  expect(readdirSync(jobsFolder())).toEqual([]);
  await expect(writeToMediaFile(videoFile.fileId, 0, new Uint8Array(1))).rejects.toThrow(
    'no such file',
  );
  await expect(createMediaFile('page', 'a')).rejects.toThrow('no such folder');
});
