/*
 * Makes a backup of three guides with two videos each, reads it with jq and ffprobe, and restores
 * it into a second, separate profile. The script page does the program's side through expressions
 * evaluated in it. The summary taken before closing the source is what the restored guides are
 * compared with.
 */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { openScript } from '../support/script-page';

const folder = mkdtempSync(join(tmpdir(), 'veldo-backup-'));
const script = 'page/guides/testing/travel.ts';
afterAll(() => rmSync(folder, { recursive: true, force: true }));

test('a backup is read by other programs, and restored on another machine', async () => {
  // The videos last one and two seconds, so their lengths tell them apart.
  const videos = ['one.webm', 'two.webm'].map((name, i) => makeVideo(join(folder, name), i + 1));
  const backup = join(folder, 'all.veldb');

  const source = await openScript(script, join(folder, 'source'));
  await source.choose(videos);
  await source.page.evaluate('script.saveGuides(3)');
  // Waiting for the download starts before it is triggered, so the event cannot be missed.
  const [file] = await Promise.all([
    source.page.waitForEvent('download'),
    source.page.evaluate('script.download()'),
  ]);
  await file.saveAs(backup);
  const before = await source.page.evaluate("script.summary('anna')");
  await source.close();

  // The file is a series of JSON values, and jq prints one line for each: first a header with the
  // count, then the guides. A missing field gives null, and the length of null is 0.
  const lines = run('jq', '-c', '[.guideCount, .title, (.videoFiles | length)]', backup);
  expect(lines.trim().split('\n')).toEqual([
    '[3,null,0]',
    ...[0, 1, 2].map((i) => `[null,"Guide ${i}",2]`),
  ]);
  const urls = run('jq', '-r', 'select(.title == "Guide 1") | .videoFiles[].base64', backup);
  for (const [i, url] of urls.trim().split('\n').entries()) {
    // The field is a data URL; the Base64 text begins behind its comma.
    const bytes = Buffer.from(url.slice(url.indexOf(',') + 1), 'base64');
    expect(sha256(bytes)).toBe(sha256(readFileSync(videos[i] ?? '')));
    const seconds = execFileSync(
      'ffprobe',
      ['-v', 'error', '-show_entries', 'format=duration', '-of', 'csv=p=0', '-'],
      { input: bytes },
    );
    expect(Math.round(Number(seconds))).toBe(i + 1);
  }

  const target = await openScript(script, join(folder, 'target'));
  await target.choose([backup]);
  // The restore runs for another user than the first summary, yet both summaries must be equal.
  expect(await target.page.evaluate("script.importChosen('ben')")).toBe(0);
  expect(await target.page.evaluate("script.summary('ben')")).toEqual(before);
  await target.close();
});

function makeVideo(path: string, seconds: number): string {
  run('ffmpeg', '-v', 'error', '-f', 'lavfi', '-i', `testsrc2=s=320x240:d=${seconds}`, path);
  return path;
}

function run(program: string, ...args: string[]): string {
  // Whole videos pass through here as Base64 text, so up to 1 GiB of output is accepted; Node's
  // default limit is far lower.
  return execFileSync(program, args, { encoding: 'utf8', maxBuffer: 2 ** 30 });
}

function sha256(bytes: Buffer): string {
  return createHash('sha256').update(bytes).digest('hex');
}
