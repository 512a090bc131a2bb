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
 * Acquires the single-instance lock for a user-data folder. If another instance holds it, forwards this
 * launch's arguments to that instance and returns false.
 */
export function acquireInstanceLock(
  userData: string,
  additionalData: unknown,
  onSecondLaunch: (launch: SecondLaunch) => void,
): boolean {
  const lock = join(userData, 'running');
  const socket = join(userData, 'running.socket');
  while (!tryLock(lock)) {
    if (isAlive(readFileSync(lock, 'utf8'))) {
      const { argv } = process;
      notifyFirstInstance(socket, { argv, workingDirectory: process.cwd(), additionalData });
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

function tryLock(lock: string): boolean {
  try {
    writeFileSync(lock, `${process.pid} ${startTimeOf(process.pid)}`, { flag: 'wx' });
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  }
}

/** Also compares the start time, since a pid can be reused after a crash. */
function isAlive(owner: string): boolean {
  const [pid, start] = owner.split(' ');
  return start !== undefined && startTimeOf(Number(pid)) === start;
}

/** Undefined if the process has ended, even if its parent has not reaped it yet. */
function startTimeOf(pid: number): string | undefined {
  try {
    const status = readFileSync(`/proc/${pid}/stat`, 'utf8');
    const fields = status.slice(status.lastIndexOf(')') + 2).split(' ');
    const [state] = fields;
    return state === 'Z' || state === 'X' ? undefined : fields[19];
  } catch {
    return undefined;
  }
}

/** The lock API is synchronous, so a child process waits for the other instance to listen. */
function notifyFirstInstance(socket: string, launch: SecondLaunch) {
  const script = `
    const until = Date.now() + 5000;
    const [, socket, text] = process.argv;
    const connect = () => require('node:net').connect(socket)
      .on('error', (error) => { if (Date.now() > until) throw error; setTimeout(connect, 20); })
      .end(text);
    connect();`;
  execFileSync(process.execPath, ['-e', script, socket, JSON.stringify(launch)]);
}
