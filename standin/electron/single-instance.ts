import { execFileSync } from 'node:child_process';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';

export interface SecondLaunch {
  readonly argv: string[];
  readonly workingDirectory: string;
  readonly additionalData: unknown;
}

/**
 * Makes this process the only copy of the program for a user-data folder. When another one runs, that one is told
 * how this one was started, and the answer is false.
 */
export function lockForOneCopy(
  userData: string,
  additionalData: unknown,
  onSecondLaunch: (launch: SecondLaunch) => void,
): boolean {
  const lock = join(userData, 'running');
  const socket = join(userData, 'running.socket');
  while (!take(lock)) {
    if (isAlive(readFileSync(lock, 'utf8'))) {
      const { argv } = process;
      tell(socket, { argv, workingDirectory: process.cwd(), additionalData });
      return false;
    }
    rmSync(lock, { force: true });
  }
  process.once('exit', () => rmSync(lock, { force: true }));
  rmSync(socket, { force: true });
  const server = createServer(async (connection) => {
    let text = '';
    for await (const chunk of connection) text += String(chunk);
    onSecondLaunch(JSON.parse(text) as SecondLaunch);
  });
  server.listen(socket).unref();
  return true;
}

function take(lock: string): boolean {
  try {
    writeFileSync(lock, `${process.pid} ${startOf(process.pid)}`, { flag: 'wx' });
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  }
}

/** A number alone would not do: after a crash another program may have got it. */
function isAlive(owner: string): boolean {
  const [pid, start] = owner.split(' ');
  return startOf(Number(pid)) === start;
}

function startOf(pid: number): string | undefined {
  try {
    const status = readFileSync(`/proc/${pid}/stat`, 'utf8');
    return status.slice(status.lastIndexOf(')') + 2).split(' ')[19];
  } catch {
    return undefined;
  }
}

/** The lock is asked for synchronously, hence a process that waits for the other copy to listen. */
function tell(socket: string, launch: SecondLaunch) {
  const script = `
    const until = Date.now() + 5000;
    const [, socket, text] = process.argv;
    const connect = () => require('node:net').connect(socket)
      .on('error', (error) => { if (Date.now() > until) throw error; setTimeout(connect, 20); })
      .end(text);
    connect();`;
  execFileSync(process.execPath, ['-e', script, socket, JSON.stringify(launch)]);
}
