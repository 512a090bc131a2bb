/*
 * Creates a key pair with openssl, starts the provider as a child process on those files, and
 * returns its settings with a function that stops it. The steps depend on their order: the child
 * gets the paths of finished files, and the sign-in URL needs the port that it prints.
 */
import { execFile } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { spawnBound } from '#scripts/display.mjs';

export type IdentityProvider = Awaited<ReturnType<typeof startIdentityProvider>>;

/** Starts a SAML identity provider with a new key pair. `settings` is what an administrator enters. */
export async function startIdentityProvider() {
  const folder = mkdtempSync(join(tmpdir(), 'saml-'));
  const keyFile = join(folder, 'key.pem');
  const certificateFile = join(folder, 'certificate.pem');
  const request = 'req -x509 -newkey rsa:2048 -nodes -subj /CN=provider'.split(' ');
  await promisify(execFile)('openssl', [...request, '-keyout', keyFile, '-out', certificateFile]);
  const entityId = 'urn:example:provider';
  const args = ['standin/saml/server.mjs', keyFile, certificateFile, entityId];
  const child = spawnBound(process.execPath, args, { stdio: ['ignore', 'pipe', 'inherit'] });
  const port = await new Promise<number>((resolve, reject) => {
    child.stdout?.once('data', (line) => resolve(Number(String(line))));
    // Covers a child that ends before printing its port. Once the port has arrived the promise is
    // settled, so the exit caused by `close` rejects nothing.
    child.once('exit', (code) => reject(new Error(`The identity provider exited with ${code}`)));
  });
  const certificate = readFileSync(certificateFile, 'utf8').trim();
  return {
    settings: { entityId, ssoUrl: `http://127.0.0.1:${port}/saml2`, certificate },
    // Callers have to run this, or the process and the folder with the private key remain.
    close: () => {
      child.kill();
      rmSync(folder, { recursive: true });
    },
  };
}
