/** A real FTP server, pyftpdlib, on a temporary folder that has the sub-folder "guides". */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** The system's own interpreter: another one on the PATH would not see the system's package. */
const PYTHON = '/usr/bin/python3';
const login = { username: 'web', pass: 'ftp-secret' };
const SERVER = `
import sys
from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler
from pyftpdlib.servers import FTPServer

class Handler(FTPHandler):
    authorizer = DummyAuthorizer()
    auth_failed_timeout = 0

    def pre_process_command(self, line, command, argument):
        print(command, flush=True)
        super().pre_process_command(line, command, argument)

Handler.authorizer.add_user(*sys.argv[1:4], perm="elrmw")
server = FTPServer(("127.0.0.1", 0), Handler)
print(server.address[1], flush=True)
server.serve_forever()
`;

export async function startFtp() {
  const root = mkdtempSync(join(tmpdir(), 'ftp-'));
  const folder = join(root, 'guides');
  mkdirSync(folder);
  const child = spawn(PYTHON, ['-c', SERVER, login.username, login.pass, root], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const exited = once(child, 'exit');
  let output = '';
  child.stdout.on('data', (chunk) => (output += chunk));
  await Promise.race([once(child.stdout, 'data'), exited]);
  if (!output) throw new Error('The FTP server did not start. Is pyftpdlib installed?');
  return {
    settings: {
      host: '127.0.0.1',
      port: Number.parseInt(output, 10),
      ...login,
      remotePath: '/guides/',
    },
    folder,
    /** The name of every command so far, oldest first. */
    commands: () => output.trim().split('\n').slice(1),
    close: async () => {
      child.kill();
      await exited;
      rmSync(root, { recursive: true });
    },
  };
}
