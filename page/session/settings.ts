import { fieldsOf, withFields } from '#model/account/fields';
import type { UserChange } from '#model/account/user';
import type { Language } from '#locales/languages';
import { holdsClearSecret, sealSecrets } from '#page/outside/cloud/sealing';
import { readStoredUser, saveSettings } from '#page/outside/cloud/user-documents';
import { speak } from './look';
import { currentSession, learn } from './session';

/** How long one waits for the cloud's answer. The write itself is kept and sent when there is a network. */
const patience = 5000;

/** The person's document as last heard, and changes under way, which the cloud may not have seen. */
let stored: { readonly uid: string; readonly data: UserChange } | undefined;
let changes: readonly UserChange[] = [];

export function takeStoredSettings(uid: string, data: UserChange): void {
  if (stored?.uid !== uid) changes = [];
  stored = { uid, data };
  publish();
}

/** What is under way lies over what is stored, so that an older state never shows in between. */
function publish(): void {
  const { user } = currentSession();
  if (!stored || stored.uid !== user?.uid) return;
  const data = changes.reduce(
    (result, change) => withFields(result, fieldsOf(change)),
    stored.data,
  );
  learn({ userDocument: readStoredUser(stored.uid, data) });
}

/**
 * Changes the signed-in person's settings, at once on the screen. Members that the change does not name keep
 * their value; null clears one. Answers whether it was saved; without a network a write that waits counts as
 * saved. When the cloud refuses it, the stored state comes back.
 */
export async function updateUserSettings(change: UserChange): Promise<boolean> {
  const { userDocument } = currentSession();
  // The cloud would refuse a disabled account, and the screen show the change only for a moment.
  if (!userDocument || userDocument.isDisabled) return false;
  try {
    // Only secrets take a moment: they are never held readable.
    const kept = holdsClearSecret(change) ? await sealSecrets(change) : change;
    return await save(userDocument.id, kept);
  } catch (error) {
    console.error('Settings could not be prepared for saving:', error);
    return false;
  }
}

function save(id: string, change: UserChange): Promise<boolean> {
  changes = [...changes, change];
  publish();
  const saved = saveSettings({ ...change, id })
    .then(
      () => true,
      () => false,
    )
    .finally(() => {
      changes = changes.filter((other) => other !== change);
      publish();
    });
  const waited = new Promise<boolean>((resolve) => setTimeout(resolve, patience, true));
  return Promise.race([saved, waited]);
}

/** Speaks another language at once, and from now on when somebody is signed in. */
export function setLang(lang: Language): Promise<boolean> {
  speak(lang);
  return updateUserSettings({ lang });
}
