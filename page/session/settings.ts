import type { Language } from '#locales/languages';
import { fieldsOf, withFields } from '#model/account/fields';
import type { UserChange } from '#model/account/user';
import { readStoredUser, saveSettings } from '#page/outside/cloud/accounts/user-documents';
import { holdsClearSecret, sealSecrets } from '#page/outside/cloud/sealing';
import { setLanguage } from '#page/ui/text/translation';
import { currentSession, updateSession } from './session';

/** How long to wait for the server. After that the write stays queued until back online. */
const SAVE_TIMEOUT_MS = 5000;

/** The latest snapshot of the user's document, and the changes not yet acknowledged. */
let stored: { readonly uid: string; readonly data: UserChange } | undefined;
let pendingChanges: readonly UserChange[] = [];

export function setStoredSettings(uid: string, data: UserChange): void {
  if (stored?.uid !== uid) pendingChanges = [];
  stored = { uid, data };
  publish();
}

/** Applies pending changes on top of the snapshot, so that stale values never flash. */
function publish(): void {
  const { user } = currentSession();
  if (!stored || stored.uid !== user?.uid) return;
  const data = pendingChanges.reduce(
    (result, change) => withFields(result, fieldsOf(change)),
    stored.data,
  );
  updateSession({ userDocument: readStoredUser(stored.uid, data) });
}

/**
 * Updates the signed-in user's settings optimistically. Omitted fields keep their value; `null`
 * clears one. Resolves to whether the change was saved; offline, a queued write counts as saved. A
 * rejected write is rolled back.
 */
export async function updateUserSettings(change: UserChange): Promise<boolean> {
  const { userDocument } = currentSession();
  // The server rejects writes from a disabled account, so the change would only flash.
  if (!userDocument || userDocument.isDisabled) return false;
  try {
    // Secrets are encrypted first, so that the session never holds them in plain text.
    const sealed = holdsClearSecret(change) ? await sealSecrets(change) : change;
    return await save(userDocument.id, sealed);
  } catch (error) {
    console.error('Settings could not be prepared for saving:', error);
    return false;
  }
}

function save(id: string, change: UserChange): Promise<boolean> {
  pendingChanges = [...pendingChanges, change];
  publish();
  const saved = saveSettings({ ...change, id })
    .then(
      () => true,
      () => false,
    )
    .finally(() => {
      pendingChanges = pendingChanges.filter((other) => other !== change);
      publish();
    });
  return savedOrQueued(saved);
}

/** Resolves to the outcome of a cloud write, or to true if it is still waiting for the server after a while. */
export async function savedOrQueued(saved: Promise<boolean>): Promise<boolean> {
  return (await isQueued(saved)) || saved;
}

/**
 * Whether a cloud write is still waiting for the server after a while. It is sent once the connection is back, so it
 * must not be repeated. Rejects if the write does.
 */
export function isQueued(write: Promise<unknown>): Promise<boolean> {
  const timeout = new Promise<boolean>((resolve) => setTimeout(resolve, SAVE_TIMEOUT_MS, true));
  return Promise.race([write.then(() => false), timeout]);
}

/** Switches the UI language immediately, and saves it if a user is signed in. */
export function setLang(lang: Language): Promise<boolean> {
  setLanguage(lang);
  return updateUserSettings({ lang });
}
