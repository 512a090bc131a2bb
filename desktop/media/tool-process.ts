/** Starts and stops one child process. Jobs use it through `Job`. */
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { Readable } from 'node:stream';
import { type Tool, installHint, toolPath } from './tools';

export interface ToolOutput {
  /** The exit code, or the name of the signal that ended the process. */
  readonly code: number | string;
  readonly stdout: string;
  readonly stderr: string;
}

export interface ToolProcess {
  /** Resolves once the process has ended, whatever its exit code. Rejects if it could not start or its input failed. */
  readonly ended: Promise<ToolOutput>;
  readonly kill: () => void;
}

export class ToolStartError extends Error {
  constructor(tool: Tool, cause: NodeJS.ErrnoException) {
    const isMissing = cause.code === 'ENOENT';
    const hint = isMissing ? `. ${installHint(tool, process.platform)}` : '';
    super(cause.message + hint, { cause });
  }
}

/** @param input is piped into the standard input, as fast as the process reads it */
export function startTool(
  tool: Tool,
  args: readonly string[],
  input?: AsyncIterable<Uint8Array>,
): ToolProcess {
  // Its progress would fill the log and every error.
  const options = tool === 'ffmpeg' ? ['-nostats'] : [];
  const child = spawn(toolPath(tool), [...options, ...args], {
    stdio: [input ? 'pipe' : 'ignore', 'pipe', 'pipe'],
    windowsHide: true,
  });
  const kill = () => killProcess(tool, child);
  let stdout = '';
  let stderr = '';
  child.stdout?.setEncoding('utf8').on('data', (text: string) => (stdout += text));
  child.stderr?.setEncoding('utf8').on('data', (text: string) => (stderr += text));

  const source = input && Readable.from(input, { objectMode: false });
  if (source && child.stdin) {
    source.on('error', kill).pipe(child.stdin);
    // A broken pipe means that the process has ended; its exit code tells why.
    child.stdin.on('error', () => source.destroy());
  }

  const ended = new Promise<ToolOutput>((resolve, reject) => {
    child.on('error', (error) => reject(new ToolStartError(tool, error)));
    child.once('close', (code, signal) => {
      if (source?.errored) reject(source.errored);
      else resolve({ code: code ?? signal ?? 'unknown', stdout, stderr });
    });
  });
  return { ended: ended.finally(() => source?.destroy()), kill };
}

/** The standalone yt-dlp is a launcher with a child of its own, which must end too. */
function killMethod(tool: Tool, platform: NodeJS.Platform) {
  if (platform === 'win32') return 'taskkill';
  // The launcher forwards SIGTERM, whereas FFmpeg would first finish its file.
  return tool === 'yt-dlp' ? 'SIGTERM' : 'SIGKILL';
}

function killProcess(tool: Tool, child: ChildProcess): void {
  // Otherwise a grandchild that inherited the pipes could delay "close" forever.
  child.stdout?.destroy();
  child.stderr?.destroy();
  if (child.pid === undefined || child.exitCode !== null) return;
  const method = killMethod(tool, process.platform);
  if (method !== 'taskkill') child.kill(method);
  else spawnSync('taskkill', ['/pid', String(child.pid), '/t', '/f'], { windowsHide: true });
}
