/*
 * Joins the saved settings of an integration form with the unsaved edits in the shared view store.
 * A draft carries the JSON of the stored values it was made against. Both the hook and the check
 * for unsaved edits compare that text with the present values, so a draft over changed settings is
 * ignored. The password is opened asynchronously, so its field starts blank.
 */
import { useEffect, useState } from 'react';
import { messageOf } from '#model/errors';
import { membersOf, stringOr } from '#model/json';
import { openSecret } from '#page/outside/cloud/sealing';
import { currentSession, useSession } from '#page/session/session';
import { type FormField, type IntegrationForm, integrationForms } from './forms';
import { type FormValues, setDraft, useIntegrationsView } from './view-state';

/** The stored values of a form with its password unsealed, and the user's unsaved edits on top. */
export function useFormValues({ key, fields }: IntegrationForm) {
  const stored = membersOf(useSession((session) => session.userSettings[key]));
  const draft = useIntegrationsView((view) => view[key]);
  const passwordName = fields.find(({ type }) => type === 'password')?.name ?? '';
  const password = useOpenedSecret(stringOr(stored[passwordName], ''));

  const base = baseOf(fields, stored);
  const edits = draft?.base === base ? draft.edits : {};
  const storedText = (name: string) =>
    name === passwordName ? password.text : String(stored[name] ?? '');
  const values: FormValues = Object.fromEntries(
    fields.map(({ name }) => [name, edits[name] ?? storedText(name)]),
  );
  return {
    values,
    passwordError: passwordName in edits ? undefined : password.error,
    setValue(name: string, text: string) {
      // Typing the stored text again drops the edit: with "a" stored, typing "ab" and then "a"
      // leaves no edits. The draft itself is then removed, so the form no longer counts as
      // unsaved.
      const { [name]: _, ...others } = edits;
      const changed = text === storedText(name) ? others : { ...others, [name]: text };
      setDraft(key, Object.keys(changed).length ? { base, edits: changed } : undefined);
    },
  };
}

/** Whether some form shows edits that are not saved. */
export function hasUnsavedValues(): boolean {
  const drafts = useIntegrationsView.getState();
  const { userSettings } = currentSession();
  return Object.values(integrationForms).some(
    ({ key, fields }) => drafts[key]?.base === baseOf(fields, membersOf(userSettings[key])),
  );
}

function baseOf(fields: readonly FormField[], stored: Readonly<Record<string, unknown>>): string {
  return JSON.stringify(fields.map(({ name }) => stored[name]));
}

function useOpenedSecret(sealed: string) {
  const [opened, setOpened] = useState<{ readonly text: string; readonly error?: string }>({
    text: '',
  });
  useEffect(() => {
    // The cleanup drops a late result, so a slow opening of the former secret can't overwrite the
    // text of the new one.
    let isCurrent = true;
    openSecret(sealed).then(
      (text) => isCurrent && setOpened({ text }),
      (error: unknown) => isCurrent && setOpened({ text: '', error: messageOf(error) }),
    );
    return () => {
      isCurrent = false;
    };
  }, [sealed]);
  return opened;
}
