import { randomUUID } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, vi } from 'vitest';
import { type Tool, configureTools } from '../tools';

let root = '';

/** The temporary folder of the jobs. Its name has the characters that break command lines, lists and patterns. */
export const jobsFolder = () => join(root, "it's 100% temp");

/** Gives each test its own temporary folder, and fails a test whose jobs leave anything but previews in it. */
export function isolateMediaJobs(): void {
  beforeEach(() => {
    root = mkdtempSync(join(tmpdir(), 'veldo-media-test-'));
    mkdirSync(jobsFolder());
    vi.stubEnv('TMPDIR', jobsFolder());
    vi.spyOn(console, 'log').mockReturnValue();
    configureTools({ programFolder: root, paths: {} });
  });
  afterEach(() => {
    const left = readdirSync(jobsFolder()).filter((name) => !name.startsWith('veldo-preview-'));
    vi.unstubAllEnvs();
    vi.restoreAllMocks();
    rmSync(root, { recursive: true });
    expect(left).toEqual([]);
  });
}

/** A path outside the jobs' folder, which is removed after the test. */
export function scratchPath(name: string = randomUUID()): string {
  return join(root, name);
}

export function scratchFile(content: Uint8Array | string, name?: string): string {
  const file = scratchPath(name);
  writeFileSync(file, content);
  return file;
}

/** Puts a shell script in a tool's place. Without a script the tool is missing. */
export function replaceTool(tool: Tool, script?: string): void {
  const file = scratchPath();
  if (script)
    writeFileSync(file, `#!/bin/sh\n[ "$1" = -nostats ] && shift\n${script}\n`, { mode: 0o755 });
  configureTools({ programFolder: root, paths: { [tool]: file } });
}

/** FFmpeg, except that it runs the command instead if its arguments match a shell pattern. */
export function interceptFfmpeg(pattern: string, command = 'echo broken >&2; exit 3'): void {
  replaceTool('ffmpeg', `case "$*" in ${pattern}) ${command};; esac\nexec ffmpeg "$@"`);
}

export function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
