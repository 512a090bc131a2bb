import { useEffect, useState } from 'react';
import { messageOf } from '#model/errors';
import { membersOf, stringOr } from '#model/json';
import { openSecret } from '#page/outside/cloud/sealing';
import { useSession } from '#page/session/session';
import type { IntegrationForm } from './forms';
import { type FormValues, setDraft, useIntegrationsView } from './view-state';

/** The stored values of a form with its password unsealed, and the user's unsaved edits on top. */
export function useFormValues({ key, fields }: IntegrationForm) {
  const stored = membersOf(useSession((session) => session.userSettings[key]));
  const draft = useIntegrationsView((view) => view[key]);
  const passwordName = fields.find(({ type }) => type === 'password')?.name ?? '';
  const password = useOpenedSecret(stringOr(stored[passwordName], ''));

  const base = JSON.stringify(fields.map(({ name }) => stored[name]));
  const edits = draft?.base === base ? draft.edits : {};
  const storedText = (name: string) =>
    name === passwordName ? password.text : String(stored[name] ?? '');
  const values: FormValues = Object.fromEntries(
    fields.map(({ name }) => [name, edits[name] ?? storedText(name)]),
  );
  return {
    values,
    passwordError: passwordName in edits ? undefined : password.error,
    setValue: (name: string, text: string) =>
      setDraft(key, { base, edits: { ...edits, [name]: text } }),
  };
}

function useOpenedSecret(sealed: string) {
  const [opened, setOpened] = useState<{ readonly text: string; readonly error?: string }>({
    text: '',
  });
  useEffect(() => {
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
