// Gives an account of the embedded cloud the role "superadmin". The program must be running:
//   npm run superadmin -- someone@example.org
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** The app's default user-data folder. */
function userDataFolder() {
  const home = homedir();
  if (process.platform === 'win32')
    return join(process.env.APPDATA ?? join(home, 'AppData', 'Roaming'), 'VELDO');
  if (process.platform === 'darwin') return join(home, 'Library', 'Application Support', 'VELDO');
  return join(process.env.XDG_CONFIG_HOME ?? join(home, '.config'), 'VELDO');
}

/** @param {string} email */
async function promote(email) {
  const folder = process.env.VELDO_USER_DATA ?? userDataFolder();
  const owner = JSON.parse(readFileSync(join(folder, 'cloud', 'owner.json'), 'utf8'));
  const post = async (/** @type {string} */ address, /** @type {object} */ body) => {
    const response = await fetch(`http://127.0.0.1:${address}`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${owner.token}` },
      body: JSON.stringify(body),
    });
    const result = await response.json();
    if (!response.ok) throw new Error(result.error.message);
    return result;
  };

  // Look up by sign-in email: the email in a user document can be forged by its owner.
  const accounts = `${owner.auth}/identitytoolkit.googleapis.com/v1/accounts`;
  const [account] = (await post(`${accounts}:lookup`, { email })).users ?? [];
  if (!account) throw new Error(`no account has the address "${email}"`);
  const documents = `projects/${owner.project}/databases/veldo/documents`;
  const name = `${documents}/users/${account.localId}`;
  await post(`${owner.firestore}/v1/${documents}:commit`, {
    writes: [
      {
        update: { name, fields: { role: { stringValue: 'superadmin' } } },
        updateMask: { fieldPaths: ['role'] },
        currentDocument: { exists: true },
      },
    ],
  });
}

const email = process.argv[2] ?? '';
try {
  await promote(email);
  console.log(`${email} is a super administrator now.`);
} catch (error) {
  const reason = error instanceof Error ? error.message : error;
  console.error(`The role was not given: ${reason}. Is VELDO running?`);
  process.exitCode = 1;
}
