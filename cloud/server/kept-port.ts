import { randomInt } from 'node:crypto';
import type { Database } from './database';
import { type Handle, listen, type Listening, type ListenOptions } from './http';
import type { Log } from './service-error';

/** Below the ports that systems hand out for outgoing connections, which could take it by chance. */
const candidates = { from: 20_000, to: 32_768 };
const maxAttempts = 20;

/** The services whose URLs are stored elsewhere: in documents, and at identity providers. */
const features = { storage: 'file storage', functions: 'single sign-on' };

/**
 * Listens on the same port at every start. Returns undefined if another program has taken it.
 */
export async function listenOnKeptPort(
  database: Database,
  service: keyof typeof features,
  handle: Handle,
  log: Log,
  options?: ListenOptions,
): Promise<Listening | undefined> {
  database.run('CREATE TABLE IF NOT EXISTS ports(service TEXT PRIMARY KEY, port INTEGER NOT NULL)');
  const [kept] = database.all<{ port: number }>(
    'SELECT port FROM ports WHERE service = ?',
    service,
  );
  const ports = kept
    ? [kept.port]
    : Array.from({ length: maxAttempts }, () => randomInt(candidates.from, candidates.to));
  for (const port of ports) {
    const listening = await listenIfFree(port, handle, log, options);
    if (!listening) continue;
    if (!kept) database.run('INSERT INTO ports VALUES(?, ?)', service, port);
    return listening;
  }
  log(`Embedded cloud: port ${ports.at(-1)} is taken. Going on without ${features[service]}.`);
  return undefined;
}

async function listenIfFree(port: number, handle: Handle, log: Log, options?: ListenOptions) {
  try {
    return await listen(port, handle, log, options);
  } catch (error) {
    // Windows answers EACCES for the ranges that it has reserved.
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'EADDRINUSE' || code === 'EACCES') return undefined;
    throw error;
  }
}
