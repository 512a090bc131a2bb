/*
 * Tests the job runner with short shell scripts in place of FFmpeg, and the plain functions around
 * it that find tools, clean names and read the probe's report. replaceTool decides what the next
 * run starts, so it has to come first in a test. The lookup and hint tests pass in the platform
 * and a check for files, which lets one machine cover the rules of several systems.
 */
import { existsSync, readFileSync } from 'node:fs';
import { describe, expect, test } from 'vitest';
import { isCancel } from '#model/errors';
import { baseName, safeFileName } from './files';
import { type FailureMessages, closeAllJobs, runJob } from './job';
import { parseReport } from './probe';
import { isRunning, isolateMediaJobs, replaceTool, scratchPath } from './testing/workspace';
import { installHint, locateTool } from './tools';

isolateMediaJobs();

const messages: FailureMessages = {
  exit: ({ code, stderr }) => `exit ${code}: ${stderr}`,
  start: (reason) => `start: ${reason}`,
};

function run(args: string[], signal?: AbortSignal, input?: AsyncIterable<Uint8Array>) {
  return runJob({ prefix: 'test-', signal }, (job) => job.run('ffmpeg', args, messages, input));
}

describe('the runner', () => {
  test('passes arguments without a shell, and reports the whole error output', async () => {
    // The script echoes its first argument. A shell would have expanded both $(id) and the
    // asterisk, so getting them back unchanged proves that none was involved.
    replaceTool('ffmpeg', 'echo "$1" >&2; exit 2');
    await expect(run(['$(id); ñ *'])).rejects.toThrow('exit 2: $(id); ñ *\n');
  });

  test("keeps FFmpeg's progress out of its output", async () => {
    const film = ['-f', 'lavfi', '-i', 'testsrc', '-t', '1', '-f', 'null', '-'];
    // A report every 0.01 seconds gives progress lines many chances to appear, should the runner
    // stop suppressing them.
    const { stderr } = await run(['-stats_period', '0.01', ...film]);
    // Each report of its progress replaces the one before.
    expect(stderr).not.toContain('\r');
  });

  test('says how to get an FFmpeg with the encoder that this one lacks', async () => {
    // The runner has to recognise this error output and put its hint in place of the usual "exit
    // 1" message.
    replaceTool('ffmpeg', `echo "Unknown encoder 'libx264'" >&2; exit 1`);
    await expect(run([])).rejects.toThrow(/^This FFmpeg cannot write .* Install ffmpeg/);
  });

  test('says how to get a missing tool', async () => {
    replaceTool('ffmpeg');
    await expect(run([])).rejects.toThrow(/^start: .*ENOENT\. Install ffmpeg .*FFMPEG_PATH/);
  });

  test.each(['cancel', 'quit'])('%s: the child ends and the folder goes', async (ending) => {
    const pidFile = scratchPath();
    // The process number is written under another name and then renamed, so the poll below cannot
    // find a half-written file. exec keeps that number for sleep, which makes it the process to
    // look for afterwards.
    replaceTool('ffmpeg', 'echo $$ > "$1.new"; mv "$1.new" "$1"; exec sleep 600');
    const controller = new AbortController();
    const result = run([pidFile], controller.signal);
    await expect.poll(() => existsSync(pidFile)).toBe(true);
    if (ending === 'cancel') controller.abort();
    else closeAllJobs();
    // Quitting must reject with the same kind of error as cancelling. The child has to be gone by
    // the time of the rejection, because the next line looks only once.
    await expect(result).rejects.toSatisfy(isCancel);
    expect(isRunning(Number(readFileSync(pidFile, 'utf8')))).toBe(false);
  });

  test('pipes an input into the tool, and a failure of either side ends the other', async () => {
    async function* chunks(count: number, failure?: Error) {
      for (let sent = 0; sent < count; sent++) yield new Uint8Array(100_000);
      if (failure) throw failure;
    }
    replaceTool('ffmpeg', 'exec wc -c');
    // wc counts the bytes that arrive: 5 chunks of 100,000 make 500,000.
    expect(Number((await run([], undefined, chunks(5))).stdout)).toBe(500_000);
    await expect(run([], undefined, chunks(5, new Error('no frame')))).rejects.toThrow('no frame');
    replaceTool('ffmpeg', 'exit 4');
    // The input never ends by itself, so this test would hang if the tool's exit did not stop the
    // reading.
    await expect(run([], undefined, chunks(Infinity))).rejects.toThrow('exit 4');
  });
});

// The rows cover an empty entry in the search path, quotes and ".exe" on Windows, and Homebrew's
// folder although PATH lacks it. A relative setting leads to the unpacked folder, because the
// system cannot start a program inside an asar archive.
test.each([
  ['linux', '/a::/b', undefined, '/b/ffmpeg'],
  ['win32', 'C:\\a;"C:\\b c"', undefined, 'C:\\b c\\ffmpeg.exe'],
  ['darwin', '/usr/bin', undefined, '/opt/homebrew/bin/ffmpeg'],
  ['linux', '/b', 'bin/ffmpeg', '/app/app.asar.unpacked/bin/ffmpeg'],
  ['linux', '/b', '/own/ffmpeg', '/own/ffmpeg'],
] as const)('%s with PATH %s and setting %s runs %s', (platform, searchPath, ffmpeg, expected) => {
  // /b/ffmpeg exists in every row, so in the last two the setting has to win over a tool that the
  // search path offers too.
  const exists = (file: string) => file === expected || file === '/b/ffmpeg';
  const settings = { programFolder: '/app/app.asar', paths: { ffmpeg } };
  expect(locateTool('ffmpeg', settings, { platform, searchPath, exists })).toBe(expected);
});

test("the install hint names the system's package manager", () => {
  expect(installHint('yt-dlp', 'win32')).toMatch(/winget.*YT_DLP_PATH/);
  expect(installHint('ffmpeg', 'darwin')).toMatch(/brew install ffmpeg/);
  // Pretends that one package manager is installed; "none" matches no known one and gets the
  // general advice.
  const on = (manager: string) =>
    installHint('ffmpeg', 'linux', (file) => file === `/usr/bin/${manager}`);
  expect(on('apt-get')).toContain('apt-get install ffmpeg');
  expect(on('dnf')).toMatch(/RPM Fusion.*dnf install/);
  expect(on('none')).toContain("your system's package manager");
});

test.each([
  ['../../a/c:1.webm', 'c:1.webm', 'c-1.webm'],
  ['C:\\Users\\me\\clip.avi', 'clip.avi', 'clip.avi'],
  ['a/..', 'fallback', 'fallback'],
  ['', 'fallback', 'fallback'],
])('the name %j cannot leave a folder', (name, base, safe) => {
  expect([baseName(name, 'fallback'), safeFileName(name, 'fallback')]).toEqual([base, safe]);
});

// The title must not count as a sound stream, nor 640x480 or the tag 0x31637661 as the size. The
// rotation by 90 degrees swaps 1920x1080, and 01:02:03.50 is 3600 + 120 + 3.5 = 3723.5 seconds.
test('the probe turns a phone video upright, and is not misled by a title or a codec tag', () => {
  const report = `    title : Audio: 640x480
  Duration: 01:02:03.50, start: 0.000000
  Stream #0:0[0x1](und): Video: h264 (High) (avc1 / 0x31637661), yuv420p, 1920x1080, 30 fps
      displaymatrix: rotation of -90.00 degrees`;
  const size = { width: 1080, height: 1920 };
  expect(parseReport(report)).toEqual({ audio: 'none', size, duration: 3723.5 });
});
